/*
 * Measures how the cost of working out a group's audience grows with the number of people. The
 * same calculation, from team and schedules to audience, runs on 5,000 and on 500 people, and the
 * ratio is held to a limit of 12.
 */
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { coletarRestos } from '@ferramentas/medidas/memoria'
import { colaboradoresParaConversa } from './comecar/pessoasParaConversa'
import { pessoaDoPublico } from './grupos/pessoaDoPublico'
import { publicoDoGrupo } from './waQrMotor/publico'

const AGORA = Date.parse('2026-11-30T18:00:00Z')

/** Da equipe ao público de um grupo, como a tela o refaz quando alguém muda de posto. */
function publicoDe(quantas: number) {
  // One post for every ten people, so 500 people give 50 posts and 5,000 give 500. The modulo
  // below then puts ten people on p1 at either size; only the input grows, not the matching group.
  const postos = Array.from({ length: quantas / 10 }, (_, i) => ({ id: `p${i}`, clienteId: `c${i % 7}` }))
  const pessoas = Array.from({ length: quantas }, (_, i) => ({
    id: `pessoa-${i}`,
    nome: `Pessoa ${i}`,
    tel: `(21) 9${String(80_000_000 + i)}`,
  }))
  const escalas = pessoas.map(({ id }, i) => ({ funcionarioId: id, postoId: `p${i % postos.length}` }))
  // The data is built once, outside this closure, so calling it repeats only the audience
  // calculation.
  return () => {
    const { pessoas: colaboradores } = colaboradoresParaConversa(pessoas, escalas, '2026-11-30', postos)
    return publicoDoGrupo(colaboradores.map(pessoaDoPublico), { publico: { posto: 'p1' } }, AGORA)
  }
}

export const medir: Medir = async () => ({
  nome: 'o público de um grupo com 5.000 pessoas ÷ com 500',
  valor: await comparar(101, publicoDe(5_000), publicoDe(500), coletarRestos),
  limite: 12,
  porQuePassa: 'A conta cresce com as pessoas; o índice de mais de 4.096 delas é que ocupa memória nova a cada vez.',
})
