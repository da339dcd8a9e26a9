/*
 * Gathers what protects the job of someone leaving, both by law and by collective agreement. Sick
 * notes and INSS periods are merged into continuous leaves, and maternity leaves fill in births
 * the employee record lacks. Both checks receive the same merged leaves, with the dismissal date
 * as the reference day. The result also carries a warning for a pregnancy without a date, the text
 * that blocks the dismissal, and whether the person is on INSS that day.
 */
import { type FatoDeGarantia, garantiaDeEmpregoLegal } from '@/cadastro/familia/garantiasDeEmprego'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import { periodoDasFerias } from '@/cadastro/prazos/periodosDasFerias'
import type { Funcionario } from '@/cadastro/tipos'
import { comOCadastroDoDia } from '@/convencoes/regua/comOCadastroDoDia'
import { garantiasNaSaida } from '@/convencoes/regua/garantias'
import { clausulasDaPessoaNaData } from '@/convencoes/regua/reguaDaPessoa'
import { type Dia, ehDiaIso, somarDias, somarMeses } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { alvoDaTrava, ultimaLiberacao } from '@/data/gravacao/travas'
import { type Ausencia, ausenciasPorDia } from '@/escalas/jornada/ausenciasPorDia'
import { lotacaoNoPeriodo } from '@/escalas/jornada/lotacaoNoPeriodo'
import { MOTIVO_DO_ACIDENTE } from '@/escalas/jornada/motivosDeAusencia'
import { periodoDaGarantiaAcidentaria } from '../inss/acidente'
import type { PeriodoDoInss } from '../inss/acompanhamento'
import { ausenciasComMotivo, type RegistrosDoAcerto } from './registrosDoAcerto'

/**
 * Key under which a release is looked up together with the employee. Changing it would orphan the
 * releases already stored, and those cases would block again.
 */
export const TRAVA_DA_GARANTIA = 'rescisao.estabilidade-convencional'

interface Afastamento {
  inicio: Dia
  fim: Dia
  origem: string
  tipo: 'acidente' | 'doenca'
}

/**
 * Yields one piece per reason per day, each starting and ending that day; afastamentosDaPessoa
 * later joins them into spans.
 */
const pedacosDeAtestado = (ausencias: readonly Ausencia[]): Afastamento[] =>
  [...ausenciasPorDia(ausencias)].flatMap(([dia, doDia]) =>
    doDia.flatMap(({ motivo = '' }): Afastamento[] => {
      if (motivo === MOTIVO_DO_ACIDENTE)
        return [{ inicio: dia, fim: dia, origem: 'acidente de trabalho', tipo: 'acidente' }]
      // The lookahead leaves out hour-based notes: "atestado-horas" yields nothing, while other
      // reasons starting with "atestado" count as illness.
      return /^atestado(?!-horas)/.test(motivo) ? [{ inicio: dia, fim: dia, origem: 'atestado', tipo: 'doenca' }] : []
    }),
  )

const ehDoInss = ({ motivo, canceladoEm }: PeriodoDoInss) => !canceladoEm && !!motivo?.startsWith('inss-')

const pedacosDoInss = (periodos: readonly PeriodoDoInss[]): Afastamento[] =>
  periodos.filter(ehDoInss).flatMap((periodo): Afastamento[] => {
    const acidente = periodoDaGarantiaAcidentaria(periodo)
    // The accident test comes first, so such a period takes its dates and type from there and
    // never falls through to illness below.
    if (acidente) return [{ ...acidente, origem: 'INSS por acidente' }]
    const { inicio, fim } = periodo
    // An illness period without a valid end date yields no piece, since the merge compares end
    // dates.
    return ehDiaIso(inicio) && ehDiaIso(fim) ? [{ inicio, fim, origem: 'INSS por doença', tipo: 'doenca' }] : []
  })

/** Um atestado são vários registros de um dia: só juntos, e com o INSS em que deságuam, dizem quanto durou. */
export function afastamentosDaPessoa(ausencias: readonly Ausencia[], periodos: readonly PeriodoDoInss[]) {
  const pedacos = [...pedacosDeAtestado(ausencias), ...pedacosDoInss(periodos)]
  const juntos: Afastamento[] = []
  // The merge looks only at the last span, so the pieces must come in order of start.
  for (const pedaco of pedacos.sort((a, b) => a.inicio.localeCompare(b.inicio))) {
    const ultimo = juntos.at(-1)
    // Adjacent days join: after a span ending on the 10th, a piece starting on the 11th extends
    // it, and one starting on the 12th opens a new span.
    if (!ultimo || pedaco.inicio > somarDias(ultimo.fim, 1)) {
      juntos.push(pedaco)
      continue
    }
    // One accident piece makes the whole span an accident, and later illness pieces do not undo
    // it.
    if (pedaco.tipo === 'acidente') ultimo.tipo = 'acidente'
    // The end only moves forward, and the origin follows the piece that reaches furthest. A piece
    // contained in the span changes neither. The objects were built above, so the caller's records
    // stay untouched.
    if (pedaco.fim > ultimo.fim) Object.assign(ultimo, { fim: pedaco.fim, origem: pedaco.origem })
  }
  return juntos
}

const MESES_DE_UMA_GRAVIDEZ = 9

const temData = ({ em }: FatoDeGarantia) => ehDiaIso(String(em ?? '').slice(0, 10))

/** A licença-maternidade já diz do parto o que a ficha talvez não diga: sem a data dele, conta-se do primeiro dia dela. */
export function fatosDeGarantia(daFicha: readonly FatoDeGarantia[], periodos: readonly PeriodoDoInss[]) {
  const partos = daFicha.filter(fato => fato.tipo === 'gestante' && temData(fato)).map(({ em }) => em)
  // A birth belongs to a leave when it falls strictly within nine months on either side. For a
  // leave starting 2026-05-10, that is after 2025-08-10 and before 2027-02-10. This keeps one
  // pregnancy from being counted twice, while another one years apart still gets its own fact.
  const eDesta = (parto: Dia, licenca: Dia) =>
    parto > somarMeses(licenca, -MESES_DE_UMA_GRAVIDEZ) && parto < somarMeses(licenca, MESES_DE_UMA_GRAVIDEZ)
  const semParto = periodos.filter(
    ({ motivo, canceladoEm, inicio }) =>
      motivo === 'maternidade' && !canceladoEm && !partos.some(parto => eDesta(parto, inicio)),
  )
  return [...daFicha, ...semParto.map(({ inicio }): FatoDeGarantia => ({ tipo: 'gestante', em: inicio }))]
}

const GESTANTE_SEM_DATA =
  'Gestante sem a data do parto: escreva a prevista na ficha. Até cinco meses depois dele há garantia de emprego.'

interface Saida {
  func: Funcionario
  desligamento: Dia
  motivo: string
}

export function postoDeQuemSai({ escalas, postos }: RegistrosDoAcerto, { func, desligamento }: Omit<Saida, 'motivo'>) {
  // With no assignment on the dismissal day, the first schedule in the list stands in; without any
  // schedule the result is null.
  const lotacao = lotacaoNoPeriodo(escalas, func, { de: desligamento, ate: desligamento }) ?? escalas[0]
  return postos.find(({ id }) => id === lotacao?.postoId) ?? null
}

function garantiaDaConvencao(registros: RegistrosDoAcerto, saida: Saida, afastamentos: readonly Afastamento[]) {
  const { func, desligamento, motivo } = saida
  const { sindicatos, instrumentos } = registros
  const pedido = {
    config: { ...PARAMETROS_DO_DP_PADRAO, ...registros.config[0] },
    regua: { sindicatos, instrumentos },
    pessoa: func,
    posto: postoDeQuemSai(registros, saida),
    data: desligamento,
  }
  const clausulas = clausulasDaPessoaNaData(comOCadastroDoDia(pedido, desligamento))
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
  // The block needs at least one confirmed guarantee and no release for this person. Guarantees
  // still to be checked go back in aConferir and do not block.
  const bloqueio =
    confirmadas.length && !ultimaLiberacao(registros.travasLiberadas, TRAVA_DA_GARANTIA, alvo)
      ? `A convenção coletiva garante o emprego desta pessoa até ${confirmadas.map(({ ateISO }) => diaBr(ateISO)).join(' e ')} (${motivos}). Para seguir com a dispensa sem justa causa, o administrador libera este caso no quadro "Garantia de emprego da convenção coletiva", com o motivo.`
      : null
  return { alvo, motivos, aConferir, bloqueio, liberacoes: registros.travasLiberadas }
}

/** As garantias da lei só avisam; a da convenção segura a dispensa até o administrador liberar. */
export function garantiasDeQuemSai(registros: RegistrosDoAcerto, saida: Saida) {
  const { func, desligamento } = saida
  // The INSS follow-up is stored apart under the same id, and has to be joined before the leaves
  // are built, because the accident period is read from these objects.
  const periodos = registros.todasAsZeradas.map(periodo => ({
    ...periodo,
    inss: registros.acompanhamentos.find(({ id }) => id === periodo.id)?.inss,
  }))
  const afastamentos = afastamentosDaPessoa(ausenciasComMotivo(registros), periodos)
  const fatos = fatosDeGarantia(func.estabilidades ?? [], periodos)
  const legal = garantiaDeEmpregoLegal({ fatos, afastamentos, hoje: desligamento })
  // Warns only if an undated pregnancy exists and the legal check produced no pregnancy guarantee,
  // so another dated one silences it.
  const aindaSemData =
    fatos.some(fato => fato.tipo === 'gestante' && !temData(fato)) &&
    legal.estabilidades.every(({ tipo }) => tipo !== 'gestante')
  return {
    legal,
    gestanteSemData: aindaSemData ? GESTANTE_SEM_DATA : null,
    daConvencao: garantiaDaConvencao(registros, saida, afastamentos),
    noInss: periodos.some(p => ehDoInss(p) && p.inicio <= desligamento && (p.fim || desligamento) >= desligamento),
  }
}

export type GarantiasDeQuemSai = ReturnType<typeof garantiasDeQuemSai>
