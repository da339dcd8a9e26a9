import { type MudancaLida, mudancasDoCampo, valeDesde, valorNaData } from '@/cadastro/contrato/vigenciaContratual'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { percentualDe } from '../calculo/ganhos'
import type { LinhaDaFolhaFechada } from '../folhaFechada'

const SALARIO = 'salarioCentavos'

export const acimaDoPago = (ficha: Funcionario, dia: Dia, pago: number) => ({
  pago,
  aMais: Math.max(0, (valorNaData(ficha, SALARIO, dia) ?? 0) - pago),
})

/**
 * O salário com que se pagou o que saía desse dia, e quanto a mais ele valia por aumentos que só se registraram depois. O que se
 * guardou com o pagamento diz mais do que o aumento: desfeito e registrado outra vez, ele pode já lá estar.
 */
export function aumentoPosterior(
  ficha: Funcionario,
  dia: Dia,
  depoisDePago: (mudanca: MudancaLida) => boolean,
  guardado?: number,
) {
  const [primeiro] = mudancasDoCampo(ficha, SALARIO).filter(
    mudanca => depoisDePago(mudanca) && valeDesde(mudanca, SALARIO) <= dia,
  )
  return primeiro ? acimaDoPago(ficha, dia, guardado || (primeiro.antes.salarioCentavos ?? 0)) : { pago: 0, aMais: 0 }
}

export type LinhaComAdicionais = Pick<LinhaDaFolhaFechada, 'r' | 'salarioContratualCentavos'>

/** Com o aumento sobe a periculosidade; a insalubridade, que sai do salário mínimo, e as gratificações ficam como estão. */
export function adicionaisDaLinha({ r, salarioContratualCentavos }: LinhaComAdicionais, pago: number) {
  const comRisco = (salario: number) => salario + percentualDe(salario, r.percentuais.periculosidade)
  const naoSobe = Math.max(0, r.remuneracaoMensal - comRisco(salarioContratualCentavos ?? pago))
  return { comRisco, naoSobe }
}
