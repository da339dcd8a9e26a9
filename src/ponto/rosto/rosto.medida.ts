/*
 * Measures matchFace against a bare loop over the same numbers, so the limit is a ratio and not a
 * time. Each of 5,000 people has one descriptor and four samples, which makes the 25,000
 * references.
 */
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { matchFace } from '@/data/rosto/matchFace'
import { descritorDeExemplo } from './demonstracao/descritorDeExemplo'

export const medir: Medir = async () => {
  const candidatos = Array.from({ length: 5_000 }, (_, pessoa) => {
    const descriptor = descritorDeExemplo(`${pessoa}`)
    const amostras = [1, 2, 3, 4].map(amostra => descritorDeExemplo(`${pessoa} ${amostra}`, descriptor, 0.3))
    return { funcionarioId: `${pessoa}`, descriptor, amostras }
  })
  const referencias = candidatos.flatMap(({ descriptor, amostras }) => [descriptor, ...amostras])
  // Index 12,345 is 5 × 2,469, so the reading varies the main descriptor of person 2469.
  const leitura = Float32Array.from(descritorDeExemplo('leitura', referencias[12_345], 0.2))
  const lacoNu = async () => {
    let menor = Infinity
    for (const referencia of referencias) {
      let soma = 0
      for (let i = 0; i < 128; i++) {
        const diferenca = leitura[i]! - referencia[i]!
        soma += diferenca * diferenca
      }
      // Squared sums keep the same order as distances, so no square root is needed.
      if (soma < menor) menor = soma
    }
    return menor
  }
  const valor = await comparar(30, async () => matchFace(leitura, candidatos), lacoNu)
  return [{ nome: 'achar um rosto entre 25.000 referências ÷ um laço nu', valor, limite: 2 }]
}
