import type { Funcionario } from '@/cadastro/tipos'
import { garantiasNaSaida } from '@/convencoes/regua/garantias'
import { clausulasDaPessoaNaData } from '@/convencoes/regua/reguaDaPessoa'
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { alvoDaTrava, ultimaLiberacao } from '@/data/gravacao/travas'
import { type Ausencia, ausenciasPorDia } from '@/escalas/jornada/ausenciasPorDia'
import { lotacaoNoPeriodo } from '@/escalas/jornada/lotacaoNoPeriodo'
import { periodoDasFerias } from '@/folha/ferias/periodos'
import { PARAMETROS_DO_DP_PADRAO } from '@/folha/parametros/padrao'
import { garantiaDeEmpregoLegal } from '../garantias'
import { periodoDaGarantiaAcidentaria } from '../inss/acidente'
import type { PeriodoDoInss } from '../inss/acompanhamento'
import { MOTIVO_DO_ACIDENTE } from '../motivos'
import { ausenciasComMotivo, type RegistrosDoAcerto } from './registrosDoAcerto'

export const TRAVA_DA_GARANTIA = 'rescisao.estabilidade-convencional'

interface Afastamento {
  inicio: Dia
  fim: Dia
  origem: string
  tipo: 'acidente' | 'doenca'
}

const pedacosDeAtestado = (ausencias: readonly Ausencia[]): Afastamento[] =>
  [...ausenciasPorDia(ausencias)].flatMap(([dia, doDia]) =>
    doDia.flatMap(({ motivo = '' }): Afastamento[] => {
      if (motivo === MOTIVO_DO_ACIDENTE)
        return [{ inicio: dia, fim: dia, origem: 'acidente de trabalho', tipo: 'acidente' }]
      return /^atestado(?!-horas)/.test(motivo) ? [{ inicio: dia, fim: dia, origem: 'atestado', tipo: 'doenca' }] : []
    }),
  )

const ehDoInss = ({ motivo, canceladoEm }: PeriodoDoInss) => !canceladoEm && !!motivo?.startsWith('inss-')

const pedacosDoInss = (periodos: readonly PeriodoDoInss[]): Afastamento[] =>
  periodos.filter(ehDoInss).flatMap((periodo): Afastamento[] => {
    const acidente = periodoDaGarantiaAcidentaria(periodo)
    if (acidente) return [{ ...acidente, origem: 'INSS por acidente' }]
    const { inicio, fim } = periodo
    return ehDiaIso(inicio) && ehDiaIso(fim) ? [{ inicio, fim, origem: 'INSS por doença', tipo: 'doenca' }] : []
  })

/** Um atestado são vários registros de um dia: só juntos, e com o INSS em que deságuam, dizem quanto durou. */
export function afastamentosDaPessoa(ausencias: readonly Ausencia[], periodos: readonly PeriodoDoInss[]) {
  const pedacos = [...pedacosDeAtestado(ausencias), ...pedacosDoInss(periodos)]
  const juntos: Afastamento[] = []
  for (const pedaco of pedacos.sort((a, b) => a.inicio.localeCompare(b.inicio))) {
    const ultimo = juntos.at(-1)
    if (!ultimo || pedaco.inicio > somarDias(ultimo.fim, 1)) {
      juntos.push(pedaco)
      continue
    }
    if (pedaco.tipo === 'acidente') ultimo.tipo = 'acidente'
    if (pedaco.fim > ultimo.fim) Object.assign(ultimo, { fim: pedaco.fim, origem: pedaco.origem })
  }
  return juntos
}

interface Saida {
  func: Funcionario
  desligamento: Dia
  motivo: string
}

export function postoDeQuemSai({ escalas, postos }: RegistrosDoAcerto, { func, desligamento }: Omit<Saida, 'motivo'>) {
  const lotacao = lotacaoNoPeriodo(escalas, func, { de: desligamento, ate: desligamento }) ?? escalas[0]
  return postos.find(({ id }) => id === lotacao?.postoId) ?? null
}

function garantiaDaConvencao(registros: RegistrosDoAcerto, saida: Saida, afastamentos: readonly Afastamento[]) {
  const { func, desligamento, motivo } = saida
  const { sindicatos, instrumentos } = registros
  const clausulas = clausulasDaPessoaNaData({
    config: { ...PARAMETROS_DO_DP_PADRAO, ...registros.config[0] },
    regua: { sindicatos, instrumentos },
    pessoa: func,
    posto: postoDeQuemSai(registros, saida),
    data: desligamento,
  })
  const { confirmadas, aConferir } = garantiasNaSaida({
    regras: clausulas?.clausulas.estabilidades,
    instrumentoNome: clausulas?.instrumentoNome ?? '',
    motivo,
    desligamento,
    admissao: func.admissao,
    afastamentos,
    ferias: registros.todasAsFerias.flatMap(ferias => periodoDasFerias(ferias) ?? []),
  })
  const alvo = alvoDaTrava('funcionarios', func.id)
  const motivos = confirmadas.map(({ titulo, porque }) => `${titulo}: ${porque}`).join('; ')
  const bloqueio =
    confirmadas.length && !ultimaLiberacao(registros.travasLiberadas, TRAVA_DA_GARANTIA, alvo)
      ? `A convenção coletiva garante o emprego desta pessoa até ${confirmadas.map(({ ateISO }) => diaBr(ateISO)).join(' e ')} (${motivos}). Para seguir com a dispensa sem justa causa, o administrador libera este caso no quadro "Garantia de emprego da convenção coletiva", com o motivo.`
      : null
  return { alvo, motivos, aConferir, bloqueio, liberacoes: registros.travasLiberadas }
}

/** As garantias da lei só avisam; a da convenção segura a dispensa até o administrador liberar. */
export function garantiasDeQuemSai(registros: RegistrosDoAcerto, saida: Saida) {
  const { func, desligamento } = saida
  const periodos = registros.todasAsZeradas.map(periodo => ({
    ...periodo,
    inss: registros.acompanhamentos.find(({ id }) => id === periodo.id)?.inss,
  }))
  const afastamentos = afastamentosDaPessoa(ausenciasComMotivo(registros), periodos)
  return {
    legal: garantiaDeEmpregoLegal({ fatos: func.estabilidades ?? [], afastamentos, hoje: desligamento }),
    daConvencao: garantiaDaConvencao(registros, saida, afastamentos),
    noInss: periodos.some(p => ehDoInss(p) && p.inicio <= desligamento && (p.fim || desligamento) >= desligamento),
  }
}

export type GarantiasDeQuemSai = ReturnType<typeof garantiasDeQuemSai>
