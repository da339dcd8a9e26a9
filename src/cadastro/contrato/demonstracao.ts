/*
 * Gives a few long-standing employees of the demonstration data a contract worth looking at: two
 * with a dated raise and two with hazard-pay settings. The raise works back from the salary the
 * person already has, so 103000 cents after 3% yields 100000 before, and the current salary stays
 * untouched.
 */
import { type Dia, mesAnterior, somarMeses } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { estaAtiva } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'
import { vinculoPadrao } from '../vinculo'
import type { MudancaDeContrato } from './tipos'

/** A mudança que levou a pessoa ao salário de hoje. */
const aumento = (
  { salarioCentavos = 0 }: Funcionario,
  pct: number,
  mudanca: Pick<MudancaDeContrato, 'aPartirDe' | 'dtEf' | 'motivo' | 'motivoTexto'>,
): Partial<Funcionario> => ({
  vigenciasContratuais: [
    {
      ...mudanca,
      muda: { salarioCentavos },
      antes: { salarioCentavos: Math.round((salarioCentavos * 100) / (100 + pct)) },
      porNome: 'Rosana Teixeira',
      em: `${mudanca.aPartirDe}T14:05:00.000Z`,
    },
  ],
})

/**
 * Dates follow `hoje`: for 2026-06-10 the plain raise starts on 2026-05-16, and the dissídio on
 * 2025-12-16 with effect from 2025-10-01.
 */
function casos(hoje: Dia): ((pessoa: Funcionario) => Partial<Funcionario>)[] {
  const noMeioDoMes = `${mesAnterior(hoje.slice(0, 7))}-16`
  const dissidio = { aPartirDe: somarMeses(noMeioDoMes, -5), dtEf: `${somarMeses(noMeioDoMes, -7).slice(0, 7)}-01` }
  return [
    pessoa => aumento(pessoa, 3, { aPartirDe: noMeioDoMes, motivo: 'aumento', motivoTexto: 'Avaliação anual' }),
    pessoa => aumento(pessoa, 5, { ...dissidio, motivo: 'dissidio' }),
    () => ({ adicionalPericulosidade: true, insalubridadePct: 40 }),
    () => ({ adicionalPericulosidade: true, insalubridadePct: 20, opcaoAdicional: 'periculosidade' }),
  ]
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['esocial'],
  gerar(hoje, acervo) {
    // A missing admission date defaults to today, which fails the twelve-month test and leaves the
    // person out.
    const veteranos = acervo<Funcionario>('funcionarios')
      .filter(pessoa => pessoa.vinculo === vinculoPadrao && estaAtiva(pessoa) && !pessoa.desligamentoEm)
      .filter(({ admissao = hoje }) => admissao < somarMeses(hoje, -12))
      .filter(({ salarioCentavos, vigenciasContratuais }) => salarioCentavos && !vigenciasContratuais)
    // Case i takes the person at position i from the end, so no one gets two cases; with too few
    // people the remaining cases yield no document.
    return casos(hoje).flatMap((caso, i) => {
      const pessoa = veteranos.at(-1 - i)
      return pessoa ? documento('funcionarios', { ...caso(pessoa), id: pessoa.id }) : []
    })
  },
}
