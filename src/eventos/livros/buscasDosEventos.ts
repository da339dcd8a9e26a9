import type { Filtro } from '@nuvem/comum/consulta'
import { type Dia, ehDiaIso, mesAnterior } from '@/data/calendario/dias'
import { diasDoPeriodo, type PedidoDeTitulos } from '@/financeiro/periodo/buscasDoPeriodo'
import { foiAoBanco } from '../pagamentoDaPresenca'
import type { DiariaDeEvento } from '../tiposDaNoite'

type Buscas = readonly (Filtro[] | false)[]

/** As mesmas na página e no servidor; nulas quando o período não se lê. */
export function buscasDosEventos(pedido: PedidoDeTitulos): { faturas: Buscas; diarias: Buscas } | null {
  const { de, ate } = diasDoPeriodo(pedido)
  if (!ehDiaIso(de) || !ehDiaIso(ate) || de > ate) return null
  const { caixa = false, abertos = false, soFaturas = false } = pedido
  const primeiro = de.slice(0, 7)
  // O til vem depois de qualquer dia do mês.
  const depoisDoUltimo = `${ate.slice(0, 7)}~`
  const nosMeses = (campo: string): Filtro[] => [
    [campo, '>=', primeiro],
    [campo, '<', depoisDoUltimo],
  ]
  // A casa paga um sinal meses antes da noite: a competência da fatura também pode ser de depois.
  const deOutroMes: Filtro = ['competencia', 'not-between', [primeiro, depoisDoUltimo]]
  return {
    faturas: [
      nosMeses('competencia'),
      caixa && [['pagoEm', '>=', primeiro], deOutroMes],
      caixa && [['ultimoRecebimentoEm', '>=', primeiro], deOutroMes],
      abertos && [['status', '==', 'emitida']],
    ],
    diarias: soFaturas
      ? []
      : [
          nosMeses('data'),
          // A baixa dada à mão no fim de um mês pode ter saído do banco no seguinte.
          caixa && [
            ['pagoEm', '>=', mesAnterior(primeiro)],
            // Com um "antes de", o banco procuraria pelo dia da noite, e leria todas as que já houve.
            ['data', 'not-between', [primeiro, '~']],
          ],
          abertos && [['pagamento', '!=', 'pago']],
        ],
  }
}

const maisAntiga = (diarias: readonly DiariaDeEvento[]): Dia | undefined =>
  diarias.reduce<Dia | undefined>((antes, { data }) => (antes && antes <= data ? antes : data), undefined)

/** O que falta saber destas diárias. Uma remessa nunca é de antes da noite que ela paga. */
export function buscasDasDiarias(diarias: readonly DiariaDeEvento[]): Record<'remessas' | 'noites', Filtro[] | false> {
  const desde = (dia: Dia | undefined): Filtro[] | false => !!dia && [['data', '>=', dia]]
  return {
    remessas: desde(maisAntiga(diarias.filter(foiAoBanco))),
    noites: desde(maisAntiga(diarias.filter(um => !foiAoBanco(um)))),
  }
}
