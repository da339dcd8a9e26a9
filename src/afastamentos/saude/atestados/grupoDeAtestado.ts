import { type AcidenteDeTrabalho, acidenteQueComecaEm } from '@/afastamentos/ausencias/acidentesDeTrabalho'
import { agruparAusencias } from '@/afastamentos/ausencias/agruparAusencias'
import { avisoDasFaltasNosDias } from '@/afastamentos/ausencias/lancamento'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { diaNoFuso, instanteDoDia, lerDataIso, paraMs } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { type Ausencia, datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import { motivoDaAusencia } from '@/escalas/jornada/motivosDeAusencia'

export const HORAS_PARA_ENTREGAR = 48
const UMA_HORA = 3_600_000

export const SITUACOES_DO_ATESTADO = { recebido: 'A conferir', aceito: 'Aceito', recusado: 'Recusado' } as const

/** Um atestado não tem registro próprio: são os dias de ausência de um mesmo lançamento. */
export interface GrupoDeAtestado {
  grupoId: string
  funcionarioId: string
  postoId: string
  motivo: string
  status: string
  rotulo: string
  de: Dia
  ate: Dia
  dias: number
  situacao: keyof typeof SITUACOES_DO_ATESTADO
  situacaoPorNome: string | null
  situacaoEm: string | null
  recusaMotivo: string | null
  entregueEm: string | null
  observacao: string | null
  registradoPor: string | null
  origem: string
  emitidoEm: Dia | null
  anexos: string[]
  ids: string[]
  horas: { de: string; ate: string } | null
}

export const ehDeSaude = ({ motivo }: Pick<Ausencia, 'motivo'>): boolean => motivoDaAusencia(motivo).grupo === 'saude'

export const primeiroValor = <C extends keyof Ausencia>(dias: readonly Ausencia[], campo: C) =>
  dias.find(dia => (dia[campo] ?? '') !== '')?.[campo] ?? null

/** O que veio da agenda não tem `situacao`, e não pode aparecer como aceito enquanto não abona. */
const PELA_APROVACAO = { pendente: 'recebido', aprovada: 'aceito', recusada: 'recusado' } as const

function montarGrupo(grupoId: string, dias: readonly Ausencia[]): GrupoDeAtestado {
  const { funcionarioId = '', postoId = '', motivo = '', status, data, horaInicio, horaFim, aprovacao } = dias[0]!
  const fins = dias.flatMap(({ data, dataFim }) => [data, dataFim]).filter(ehDiaIso)
  const anexos = dias.flatMap(({ comprovanteUrl, anexos }) => [comprovanteUrl, anexos].flat())
  return {
    grupoId,
    funcionarioId,
    postoId,
    motivo,
    status,
    rotulo: motivoDaAusencia(motivo).rotulo,
    de: data,
    ate: fins.sort().at(-1)!,
    dias: dias.length,
    ids: dias.map(({ id }) => id),
    situacao: primeiroValor(dias, 'situacao') ?? (aprovacao && PELA_APROVACAO[aprovacao]) ?? 'aceito',
    situacaoPorNome: primeiroValor(dias, 'situacaoPorNome'),
    situacaoEm: primeiroValor(dias, 'situacaoEm'),
    recusaMotivo: primeiroValor(dias, 'recusaMotivo'),
    entregueEm: primeiroValor(dias, 'entregueEm'),
    observacao: primeiroValor(dias, 'observacao'),
    registradoPor: primeiroValor(dias, 'registradoPor'),
    origem: primeiroValor(dias, 'origem') ?? 'dp',
    emitidoEm: lerDataIso(primeiroValor(dias, 'emitidoEm')),
    anexos: [...new Set(anexos.filter((anexo): anexo is string => typeof anexo === 'string' && !!anexo))],
    horas: horaInicio && horaFim ? { de: horaInicio, ate: horaFim } : null,
  }
}

/** Do mais novo ao mais antigo. */
export const agruparAtestados = (dias: readonly Ausencia[]): GrupoDeAtestado[] =>
  agruparAusencias(dias.filter(({ data }) => ehDiaIso(data)))
    .map(({ grupoId, itens }) => montarGrupo(grupoId, itens))
    .sort((a, b) => b.de.localeCompare(a.de) || a.grupoId.localeCompare(b.grupoId))

export const periodoDoAtestado = ({ de, ate }: Pick<GrupoDeAtestado, 'de' | 'ate'>): string =>
  de === ate ? diaBr(de) : `${diaBr(de)} a ${diaBr(ate)}`

/** Quem lançou o atestado viu a falta que já lá estava; quem o aceita, não. */
export const faltaQueContinua = (
  { situacao, horas, de, ate }: GrupoDeAtestado,
  ausencias: readonly Ausencia[],
): string | null =>
  situacao === 'recusado' || horas ? null : avisoDasFaltasNosDias(datasDoPeriodo(de, ate), ausencias)

export interface PrazoDeEntrega {
  estado: 'no-prazo' | 'fora-do-prazo' | 'sem-data'
  limite?: Dia
  horasDepois?: number
}

/** As horas correm do fim do dia em que o papel foi escrito. */
export function prazoDeEntregaDoAtestado(
  { emitidoEm, de, entregueEm }: Pick<GrupoDeAtestado, 'emitidoEm' | 'de' | 'entregueEm'>,
  horas: number,
): PrazoDeEntrega {
  const inicio = emitidoEm || de
  if (!ehDiaIso(inicio)) return { estado: 'sem-data' }
  const fim = instanteDoDia(inicio) + (Math.max(1, Math.round(horas)) + 24) * UMA_HORA - 1
  const limite = diaNoFuso(fim)
  const entrega = paraMs(entregueEm)
  if (entrega === null) return { estado: 'sem-data', limite }
  if (entrega <= fim) return { estado: 'no-prazo', limite }
  return { estado: 'fora-do-prazo', limite, horasDepois: Math.round((entrega - fim) / UMA_HORA) }
}

export interface PendenciaDoAtestado {
  chave: string
  texto: string
}

export function pendenciasDoAtestado(
  atestado: GrupoDeAtestado,
  horas: number,
  acidentes: readonly AcidenteDeTrabalho[],
): PendenciaDoAtestado[] {
  const { grupoId, situacao, motivo, anexos } = atestado
  const acidente = acidenteQueComecaEm(acidentes, grupoId)
  const { estado, horasDepois, limite } = prazoDeEntregaDoAtestado(atestado, horas)
  return Object.entries({
    'a-conferir': situacao === 'recebido' && 'Chegou e ninguém conferiu ainda.',
    'sem-comprovante': motivoDaAusencia(motivo).pedeComprovante && !anexos.length && 'Sem o comprovante anexado.',
    'fora-do-prazo':
      estado === 'fora-do-prazo' &&
      situacao !== 'recusado' &&
      `Entregue ${horasDepois} h depois do prazo (${diaBr(limite)}). O DP decide se aceita.`,
    'acidente-sem-cat': acidente && !acidente.catEmitidaEm && 'Acidente de trabalho sem a data da CAT.',
  }).flatMap(([chave, texto]) => (texto ? { chave, texto } : []))
}
