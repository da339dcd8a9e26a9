import { randomInt } from 'node:crypto'
import { createServer } from 'node:net'

const estaLivre = (porta: number) =>
  new Promise<boolean>(dizer => {
    const sonda = createServer().on('error', () => dizer(false))
    sonda.listen(porta, '127.0.0.1', () => sonda.close(() => dizer(true)))
  })

/** Abaixo das que o sistema dá a quem liga ou não pede nenhuma: outro ficaria com ela enquanto não a ocupa quem a pediu. */
export async function portaLivre(): Promise<number> {
  const porta = randomInt(20_000, 32_000)
  return (await estaLivre(porta)) ? porta : portaLivre()
}
