import { useEffect, useState } from 'react'

/** A força da gravidade nos dois eixos da tela, em m/s². */
export interface Inclinacao {
  deLado: number
  emPe: number
}

/** Com folga entre entrar e sair: o telefone a meio caminho não fica a trocar de ideia. */
export function emPaisagem(estava: boolean, { deLado, emPe }: Inclinacao): boolean {
  const lado = Math.abs(deLado)
  const pe = Math.abs(emPe)
  return estava ? lado > 4.5 && lado > pe : lado > 6.5 && lado > pe + 1.5
}

/** O telefone está deitado, mas a tela, travada, continua em pé: a foto sairia de lado. */
export function useTelaTravada(): boolean {
  const [deitado, setDeitado] = useState(false)
  useEffect(() => {
    const ouvir = ({ accelerationIncludingGravity: forca }: DeviceMotionEvent) => {
      if (forca) setDeitado(antes => emPaisagem(antes, { deLado: forca.x ?? 0, emPe: forca.y ?? 0 }))
    }
    window.addEventListener('devicemotion', ouvir)
    return () => window.removeEventListener('devicemotion', ouvir)
  }, [])
  return deitado && window.innerHeight > window.innerWidth
}
