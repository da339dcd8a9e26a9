/*
 * Gathers the conditions that block closing the month, all at level `impede`. An empty payroll is
 * a single sentence for the month, and is silent when there are people, failed calculations or
 * only past payments left to state. Failures arrive as a ready list, and the remaining checks are
 * asked of each person in turn.
 */
import { periodosAfastada } from '@/afastamentos/ferias/afastada'
import { periodoNaData } from '@/escalas/jornada/escalaZerada'
import { somasFecham } from '../../calculo/resultado'
import { soFaltaDizerOQueSePagou } from '../../fechamento/planoDoFechamento'
import { folhaSemNinguem } from '../passosDoMes'
import { type Conferencias, comONome } from './conferencia'

/** O que não deixa fechar: com a conta assim, alguém receberia um valor errado. */
export const daConta: Conferencias = (contexto, { pessoas, falhas, saidas }) => [
  {
    nivel: 'impede',
    chave: 'vazia',
    texto:
      pessoas.length || falhas.length || soFaltaDizerOQueSePagou(contexto)
        ? null
        : `${folhaSemNinguem('Não há ninguém nesta folha', saidas.length)}.`,
    quantos: 0,
  },
  {
    nivel: 'impede',
    chave: 'falhas',
    casos: falhas.map(({ func, motivo }) => comONome(func.nome, motivo)),
    oQue: 'cuja conta não saiu',
  },
  {
    nivel: 'impede',
    chave: 'ferias-na-licenca',
    // Looks at the first day of each holiday receipt against the person's leave periods. Someone
    // with no holidays gives undefined, which counts as nothing to report, and someone with no
    // leave entries gets an empty list.
    caso: ({ func, r }) =>
      r.ferias?.recibos.some(({ inicio }) =>
        periodoNaData(periodosAfastada(contexto.zeradas.get(func.id) ?? []), inicio),
      ),
    oQue: 'com férias marcadas dentro de uma licença: cancele as férias, e marque-as para a volta',
  },
  { nivel: 'impede', chave: 'sem-salario', caso: p => !p.salarioContratualCentavos, oQue: 'sem salário na ficha' },
  { nivel: 'impede', chave: 'somas', caso: p => !somasFecham(p.r), oQue: 'com uma conta cujas somas não fecham' },
  {
    nivel: 'impede',
    chave: 'adicional-sem-base',
    caso: p => p.adicionalSemBase,
    oQue: 'com insalubridade devida e sem base para calculá-la em Parâmetros DP',
  },
]
