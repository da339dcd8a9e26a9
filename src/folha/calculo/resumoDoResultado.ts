/*
 * Turns a computed payroll result into two lists for display, proventos and descontos, each closed
 * by a total line. The totals come from the result itself, not from adding up the lines. Whatever
 * the named lines leave unexplained goes into an "outros" line, so that each list still adds up to
 * its total.
 */
import type { LadoDaVerba } from '../verbas'
import { itensDosLancamentos } from './resultado'
import type { ResultadoDaFolha } from './tipos'

export interface LinhaDoResumo {
  rotulo: string
  centavos: number
  total?: true
}

export type RotulosDoResumo = Record<
  'salario' | 'periculosidade' | 'insalubridade' | 'horaExtra' | 'noturno' | 'faltas',
  string
>

const seHouver = (rotulo: string, centavos: number): LinhaDoResumo[] => (centavos ? [{ rotulo, centavos }] : [])

function comTotal(linhas: LinhaDoResumo[], outros: string, rotulo: string, centavos: number): LinhaDoResumo[] {
  // What the total has beyond its lines: 300000 with lines of 250000 and 30000 leaves 20000 for
  // `outros`. A negative rest is shown too; only zero drops the line.
  const resto = linhas.reduce((sobra, linha) => sobra - linha.centavos, centavos)
  return [...linhas, ...seHouver(outros, Math.round(resto)), { rotulo, centavos, total: true }]
}

export function resumoDoResultado(r: ResultadoDaFolha, rotulos: RotulosDoResumo) {
  // A provento whose `efeito` is 'liquido' is left out, while descontos stay whatever their
  // `efeito`.
  const lancados = (deQueLado: LadoDaVerba): LinhaDoResumo[] =>
    itensDosLancamentos(r)
      .filter(({ lado, efeito }) => lado === deQueLado && (lado === 'desconto' || efeito !== 'liquido'))
      .map(({ rotulo, descricao, centavos }) => ({ rotulo: descricao ? `${rotulo} — ${descricao}` : rotulo, centavos }))
  const proventos = [
    { rotulo: rotulos.salario, centavos: r.salarioBase },
    ...seHouver(rotulos.periculosidade, r.periculosidade),
    ...seHouver(rotulos.insalubridade, r.insalubridade),
    ...seHouver(rotulos.horaExtra, r.horaExtra),
    ...seHouver(rotulos.noturno, r.adicionalNoturno),
    ...lancados('provento'),
  ]
  // `descontoVR` already includes `descontoVA`: with 5000 and 2000, the lines show 3000 and 2000.
  // INSS and IRRF are listed even at zero.
  const descontos = [
    { rotulo: 'INSS', centavos: r.inss },
    { rotulo: 'IRRF', centavos: r.irrf },
    ...seHouver('Vale-transporte (6%)', r.descontoVT),
    ...seHouver('Vale-refeição (coparticipação)', r.descontoVR - r.descontoVA),
    ...seHouver('Vale-alimentação (coparticipação)', r.descontoVA),
    ...seHouver(rotulos.faltas, r.descontoFaltas),
    ...seHouver('Adiantamento quinzenal', r.adiantamentoQuinzenal),
    ...lancados('desconto'),
  ]
  const ver = 'ver "Como este valor foi calculado"'
  return {
    proventos: comTotal(proventos, `Outros proventos (${ver})`, 'Total proventos', r.proventos),
    descontos: comTotal(descontos, `Outros descontos (recorrentes, adiados — ${ver})`, 'Total descontos', r.descontos),
  }
}
