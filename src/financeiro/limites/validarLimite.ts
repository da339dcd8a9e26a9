/*
 * Checks the fields of a spending limit and returns one error per broken rule, each tied to the
 * form field it belongs to. The rules are rows of a table, built separately for the month and for
 * the optional yearly ceiling, and a single filter turns the failing rows into errors. An empty
 * list means the limit passed.
 */
import { percentualEmTexto } from '@/data/texto/numeros'
import { type CamposDoLimite, ehPercentual, type Teto } from './tipos'

export interface ErroDoLimite {
  campo: 'alvo' | 'tipo' | 'percentual' | 'valor'
  texto: string
  /**
   * Set on errors of the yearly ceiling, which reuse the field names of the monthly one.
   */
  doAno?: boolean
}

/**
 * The first item is true when the rule is broken, not when it holds.
 */
type Conferencia = [falha: boolean, campo: ErroDoLimite['campo'], texto: string]

/**
 * Written as `!(x > 0)` so that NaN fails too, which `x <= 0` would let through. A percentage of
 * exactly 100 passes; 100.5 does not.
 */
const doMes = ({ escopo, tipo, percentual = 0, valorCentavos = 0 }: CamposDoLimite): Conferencia[] =>
  ehPercentual({ tipo })
    ? [
        [
          escopo !== 'cliente',
          'tipo',
          'Percentual da receita só vale para CLIENTE — posto e setor interno não faturam nada por si, e o percentual não teria de que tirar a base. Para eles, use um valor fixo.',
        ],
        [!(percentual > 0), 'percentual', 'Informe o percentual da receita que este cliente pode consumir.'],
        [
          percentual > 100,
          'percentual',
          `${percentualEmTexto(percentual)} da receita é um teto ACIMA do que o cliente paga — o contrato nasceria no prejuízo. Se é isso mesmo, use valor fixo e deixe escrito o porquê.`,
        ],
      ]
    : [[!(valorCentavos > 0), 'valor', 'Informe quanto este centro de custo pode gastar no mês.']]

/**
 * The comparison with the month needs two fixed values: 900_00 a year against 1000_00 a month
 * fails, 1000_00 passes. A yearly value of zero gets just the first message.
 */
const doAno = (mensal: CamposDoLimite, { tipo, percentual = 0, valorCentavos = 0 }: Teto): Conferencia[] =>
  ehPercentual({ tipo })
    ? [
        [
          mensal.escopo !== 'cliente',
          'tipo',
          'O teto do ano em % da receita também só vale para CLIENTE. Para posto e setor, use valor fixo.',
        ],
        [!(percentual > 0), 'percentual', 'Informe o percentual da receita do ano que este cliente pode consumir.'],
        [
          percentual > 100,
          'percentual',
          `${percentualEmTexto(percentual)} da receita do ano é um teto acima do que o cliente paga.`,
        ],
      ]
    : [
        [!(valorCentavos > 0), 'valor', 'Informe quanto pode gastar no ano (ou desligue o teto do ano).'],
        [
          valorCentavos > 0 && !ehPercentual(mensal) && valorCentavos < (mensal.valorCentavos ?? 0),
          'valor',
          'O teto do ano está menor que o de UM mês — confira os números (o do ano costuma ser perto de 12 vezes o do mês).',
        ],
      ]

export function validarLimite(limite: CamposDoLimite): ErroDoLimite[] {
  const errosDe = (conferencias: Conferencia[]) =>
    conferencias.flatMap(([falha, campo, texto]) => (falha ? { campo, texto } : []))
  return [
    ...errosDe([[!limite.alvoId, 'alvo', 'Escolha o cliente, o posto ou o setor que este limite vigia.']]),
    ...errosDe(doMes(limite)),
    ...errosDe(limite.anual ? doAno(limite, limite.anual) : []).map(erro => ({ ...erro, doAno: true })),
  ]
}
