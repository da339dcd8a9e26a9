import { camposLembrados, passouAOutro, type ValeDesde } from '@nuvem/comum/anteriores'
import { valorNoCampo } from '@nuvem/comum/consulta'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import { pedirDesdeQuando } from '@/data/ui/janelas/pedirDesdeQuando'
import { horarioDosMinutos } from '@/escalas/jornada/horas'
import type { ParametrosDoDp } from '../../parametros'
import { LEMBRADOS_DOS_PARAMETROS } from '../lembrados'
import { BASES_DA_INSALUBRIDADE, QUANTOS_ADICIONAIS } from './opcoesDoRisco'

type CampoLembrado = keyof typeof LEMBRADOS_DOS_PARAMETROS.porMes

const dinheiro = (valor: unknown) => (valor ? formatarCentavos(Number(valor)) : 'em branco')
const porcento = (valor: unknown) => percentualEmTexto(Number(valor))
const hora = (valor: unknown) => horarioDosMinutos(Number(valor))
const simOuNao = (valor: unknown) => (valor ? 'sim' : 'não')
const de = (opcoes: Readonly<Record<string, string>>) => (valor: unknown) => opcoes[String(valor)] ?? String(valor)

const COMO_SE_LE: Record<CampoLembrado, [rotulo: string, ler: (valor: unknown) => string]> = {
  'risco.baseInsalubridade': ['base da insalubridade', de(BASES_DA_INSALUBRIDADE)],
  'risco.salarioMinimoCentavos': ['salário mínimo', valor => (valor ? dinheiro(valor) : 'o da lei')],
  'risco.salarioMinimoEstadualCentavos': ['salário mínimo estadual', dinheiro],
  'risco.baseInsalubridadeFixaCentavos': ['valor da base', dinheiro],
  'risco.percentualPericulosidade': ['periculosidade', porcento],
  'risco.basePericulosidade': ['base da periculosidade', String],
  'risco.cumulacao': ['quem tem direito aos dois', de(QUANTOS_ADICIONAIS)],
  'salarioFamilia.tetoCentavos': ['teto do salário-família', valor => (valor ? dinheiro(valor) : 'o da portaria')],
  'salarioFamilia.cotaCentavos': ['cota do salário-família', valor => (valor ? dinheiro(valor) : 'a da portaria')],
  'noturno.percentual': ['adicional noturno', porcento],
  'noturno.inicioMin': ['começo da noite', hora],
  'noturno.fimMin': ['fim da noite', hora],
  'noturno.horaReduzida': ['hora noturna reduzida', simOuNao],
  'noturno.divisorHoras': ['divisor do noturno', String],
  'horaExtra.percentualComum': ['hora extra', porcento],
  'horaExtra.percentualDomingoFeriado': ['hora extra de domingo e feriado', porcento],
  'horaExtra.divisorHoras': ['divisor da hora extra', String],
  'horaExtra.pagarDsr': ['DSR sobre as extras', simOuNao],
  'horaExtra.regra12x36': ['extra do 12x36 como a comum', simOuNao],
}

/** Como se lê o que valia e passou a outro valor; vazio quando nada disso mudou. */
export function oQueValiaNosParametros(guardados: ParametrosDoDp, novos: ParametrosDoDp): string {
  const valor = (parametros: ParametrosDoDp, campo: string) => valorNoCampo({ id: '', dados: { ...parametros } }, campo)
  return camposLembrados(LEMBRADOS_DOS_PARAMETROS)
    .flatMap(({ campo, emBranco }) => {
      const era = valor(guardados, campo)
      if (!passouAOutro(era, valor(novos, campo), emBranco)) return []
      const [rotulo, ler] = COMO_SE_LE[campo as CampoLembrado]
      return `${ler(era ?? emBranco)} (${rotulo})`
    })
    .join(', ')
}

/** Nada, se não é preciso perguntar; nulo, se a pessoa desistiu. */
export async function perguntarDesdeQuandoValem(
  guardados: ParametrosDoDp,
  novos: ParametrosDoDp,
): Promise<{ valeDesde?: ValeDesde } | null> {
  const valia = oQueValiaNosParametros(guardados, novos)
  if (!valia) return {}
  const valeDesde = await pedirDesdeQuando({
    titulo: 'Desde quando valem os novos valores?',
    mensagem: 'A folha lê em cada mês o que valia nele: refazer um mês anterior não o muda.',
    confirmar: 'Salvar',
    valia,
    porMes: true,
  })
  return valeDesde ? { valeDesde } : null
}
