/*
 * Measures how the cost of identifying a face on the server grows with the number of people. Two
 * environments on one in-memory server hold 5,000 and 500 people, and the same reading is looked
 * up in both.
 */
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { abrirServidor } from '@/servidor'
import { descritorDeExemplo } from '../demonstracao/descritorDeExemplo'
import { identificarRosto } from './identificarRosto'

const ROSTOS_POR_COMMIT = 250

export const medir: Medir = async () => {
  const servidor = await abrirServidor({ porta: 0, memoria: true, registro: 'calado' })
  const cadastrar = async (ambiente: string, pessoas: number) => {
    // Writes 250 people per batch, so 5,000 take 20 commits. The count must be a multiple of 250:
    // 600 would register 750.
    for (let i = 0; i < pessoas; i += ROSTOS_POR_COMMIT) {
      const lote = servidor.banco.lote()
      for (let pessoa = i; pessoa < i + ROSTOS_POR_COMMIT; pessoa++) {
        const descriptor = descritorDeExemplo(`${pessoa}`)
        const amostras = [1, 2, 3, 4].map(n => ({ d: descritorDeExemplo(`${pessoa} ${n}`, descriptor, 0.3) }))
        const rosto = { funcionarioId: `${pessoa}`, descriptor, amostras, ativo: true }
        lote.gravar(`orgs/${ambiente}/biometria/${pessoa}`, rosto)
      }
      await servidor.banco.semGatilhos().escrever(lote)
    }
  }
  const leitura = descritorDeExemplo('leitura', descritorDeExemplo('123'), 0.2)
  const identificar = (ambiente: string) => async () => {
    const achado = await identificarRosto(servidor, ambiente, 'biometria', leitura)
    // Person 123 exists in both environments; a miss throws, so a fast wrong answer cannot count
    // as a measurement.
    if (achado?.candidate.funcionarioId !== '123') throw new Error('O rosto não foi reconhecido.')
  }
  try {
    await cadastrar('grande', 5_000)
    await cadastrar('pequeno', 500)
    // With ten times the people, a linear scan would come near 10, just under the limit of 12.
    const valor = await comparar(50, identificar('grande'), identificar('pequeno'))
    return { nome: 'identificar um rosto no servidor: entre 5.000 pessoas ÷ entre 500', valor, limite: 12 }
  } finally {
    await servidor.fechar()
  }
}
