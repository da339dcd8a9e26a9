import type { ParametrosDoDp } from '@/cadastro/parametros'
import { type Dia, type Mes, mesAnterior, proximaCompetencia } from '@/data/calendario/dias'
import { type DiasDosCompromissos, diaAntecipado } from '@/data/calendario/vencimentos'
import { diaDePagamentoDoDecimo, diaDePagamentoDoSalario, diaDoSalarioPelaForma } from '../parametros/diasDePagamento'

/** Os encargos de um mês são uma conta só, e duas guias: vencem com a primeira. */
export const diaDosEncargos = (competencia: Mes, { fgtsDia, inssDia, feriadosExtras }: DiasDosCompromissos): Dia =>
  diaAntecipado(proximaCompetencia(competencia), Math.min(fgtsDia, inssDia), feriadosExtras)

/** Os dias de pagamento que o DP marcou para a empresa valem mais que os padrões. */
export function diasDaFolha(competencia: Mes, empresaId: string, config: ParametrosDoDp, dias: DiasDosCompromissos) {
  const em = (mes: Mes, dia: number) => diaAntecipado(mes, dia, dias.feriadosExtras)
  const seguinte = proximaCompetencia(competencia)
  const ano = competencia.slice(0, 4)
  const forma = {
    forma: dias.salarioModo === 'dia-fixo' ? 'diaFixo' : 'diaUtil',
    n: dias.salarioDiaUtil,
    dia: dias.salarioDia,
  } as const
  function parcela(qual: 'primeira' | 'segunda', padrao: string): Dia {
    const dia = diaDePagamentoDoDecimo(config, empresaId, Number(ano), qual) ?? `${ano}-${padrao}`
    return dia.startsWith(competencia) ? em(competencia, Number(dia.slice(8))) : ''
  }
  return {
    salario:
      diaDePagamentoDoSalario(config, empresaId, competencia) ??
      diaDoSalarioPelaForma(forma, competencia, config) ??
      '',
    fgts: em(seguinte, dias.fgtsDia),
    inss: em(seguinte, dias.inssDia),
    irrf: em(seguinte, dias.irrfDia),
    beneficios: em(mesAnterior(competencia), dias.beneficiosDiaMesAnterior),
    /** Vazias nos meses em que a parcela não cai. */
    primeiraDoDecimo: parcela('primeira', dias.decimoPrimeiraParcela),
    segundaDoDecimo: parcela('segunda', dias.decimoSegundaParcela),
  }
}

export type DiasDaFolha = ReturnType<typeof diasDaFolha>
