/*
 * Compares the cost of one camera pass at a door with 5,000 registered people and at one with 500,
 * so that a search growing too fast with the register shows up against the limit.
 */
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { descritorDeExemplo } from '@/ponto/rosto/demonstracao/descritorDeExemplo'
import { COMECO_DA_PROCURA, olharRosto } from './reconhecer'

const DA_NOITE = 80

const porta = (pessoas: number) => {
  const todos = Array.from({ length: pessoas }, (_, i) => {
    const descriptor = descritorDeExemplo(`${i}`)
    const amostras = [1, 2, 3].map(n => descritorDeExemplo(`${i} ${n}`, descriptor, 0.3))
    return { funcionarioId: `${i}`, nome: `${i}`, descriptor, amostras }
  })
  // Person 123 falls outside the first 80 but exists in both sizes.
  return { daNoite: todos.slice(0, DA_NOITE), todos, excluidos: new Set<string>(), recentes: new Map(), agora: 0 }
}

/** Quem não está na escala desta noite: é quando a porta compara com todos. */
export const medir: Medir = async () => {
  const leitura = descritorDeExemplo('leitura', descritorDeExemplo('123'), 0.2)
  const passar = (lugar: ReturnType<typeof porta>) => () => {
    const { procura } = olharRosto(COMECO_DA_PROCURA, leitura, lugar)
    // One pass from the start gives only one reading, and olharRosto returns achado after two;
    // seguidas already tells who was matched.
    if (procura.seguidas?.id !== '123') throw new Error('O rosto não foi reconhecido.')
  }
  const valor = await comparar(60, passar(porta(5_000)), passar(porta(500)))
  return { nome: 'uma passada da câmera na porta: 5.000 cadastrados ÷ 500', valor, limite: 12 }
}
