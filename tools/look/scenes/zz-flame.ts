/*
 * Burns a small fire on the bare stage. Each step spawns flames on a disc of 0.4 around the
 * origin, now and then smoke above them, and mist to one side, then advances all three sprite
 * sets.
 */
import * as THREE from 'three';
import { Sprites } from '../../../game/src/fx/sprites';
import type { Show } from '../stage';
export const show: Show = ({ scene, camera }) => {
  const f = new Sprites(scene, 1600, 'flame'); const s = new Sprites(scene, 700, 'smoke'); const m = new Sprites(scene,300,'mist');
  camera.position.set(0,1.4,4);
  const u=Math.random;
  return { step(dt){ for(let k=0;k<(10+38*.4)*dt*1.0+u();k++){ const a=u()*6.28,r=.4*Math.sqrt(u()); 
    f.spawn(r*Math.cos(a),.04,r*Math.sin(a),(u()-.5)*.3,.6+.6*u(),(u()-.5)*.3,.12+.1,.62,.4+.45*u(),.95+.2*u(),2.2);
    if(u()<.18) s.spawn(0,.6,0,0,.8,0,.3,.7,3+3*u(),.7,.3);
    m.spawn(-1.5,.1,0,(u()-.5),1+u(),(u()-.5),.1,.5,1,1,0); }
    f.update(dt); s.update(dt); m.update(dt);} };
};
