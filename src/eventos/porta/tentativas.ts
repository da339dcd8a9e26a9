/*
 * Turns the stored refusals of the door into display lines, and joins those lines with a person's
 * presences into a history by event. The stored records come in two kinds: one names a person and
 * gives one line, the other counts unnamed attempts by reason and gives a line per reason. The
 * reason tables feed the types, the type guards and the text lookup alike.
 * historicoDePortaPorEvento builds on linhasDasTentativas, then orders each night's refusals again
 * in its own way.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import type { PresencaDeEvento, TentativaDePorta } from '../tiposDaNoite'

/** Alguém identificado foi recusado. Cada texto é o que se lê depois de "Negado: ". */
const MOTIVOS_DA_PESSOA = {
  fora_da_escala: 'não estava na escala deste evento',
  disponivel_nao_escalado: 'se ofereceu, mas não foi escalado(a) neste evento',
  substituicao_nao_autorizada: 'não estava na escala e a entrada não foi autorizada pelo coordenador',
  fora_da_cerca: 'o tablet estava fora da área do local',
  ja_fez_checkin: 'já tinha feito o check-in',
  ja_fez_checkout: 'já tinha feito check-in e check-out neste evento',
  checkout_sem_checkin: 'tentou o check-out sem ter feito o check-in',
  checkout_antes_da_hora: 'o check-out ainda não estava liberado',
  vagas_preenchidas: 'todas as vagas do evento já estavam preenchidas',
  escala_fechada: 'a escala estava fechada pela coordenação',
  cnv_vencida: 'CNV vencida (vigilante não pode trabalhar)',
  cadastro_bloqueado: 'cadastro bloqueado',
  cadastro_inativo: 'cadastro inativo',
  servidor_recusou: 'o servidor recusou o registro (provavelmente já registrado em outro aparelho)',
  erro_ao_gravar: 'erro de conexão ao registrar',
} as const

/** Ninguém foi identificado: só se conta quantas vezes. */
const MOTIVOS_SEM_NOME = {
  rosto_nao_reconhecido: 'rosto não reconhecido',
  nao_sou_eu: '"não sou eu" (o rosto propôs outra pessoa)',
  cinco_tentativas: '5 tentativas sem sucesso (chamou o coordenador)',
  cpf_nao_encontrado: 'CPF/telefone digitado não existe no cadastro',
  acima_do_teto: 'tentativas além do limite por hora (sem nome)',
} as const

/** O lugar que se ia ocupar já é de outro. */
export const ESCALA_MUDOU =
  'A escala mudou neste meio tempo (alguém confirmou pelo link). Feche e tente a substituição de novo.'

type TentativaDePessoa = Extract<TentativaDePorta, { tipo: 'pessoa' }>
export type AcaoNaPorta = TentativaDePessoa['acao']
export type ViaNaPorta = TentativaDePessoa['via']

/**
 * Both unions come from the keys of the tables, so a reason added there is accepted by the guards
 * below without another change.
 */
export type MotivoDaPessoa = keyof typeof MOTIVOS_DA_PESSOA
export type MotivoSemNome = keyof typeof MOTIVOS_SEM_NOME

export const ehMotivoDaPessoa = (motivo: unknown): motivo is MotivoDaPessoa =>
  typeof motivo === 'string' && Object.hasOwn(MOTIVOS_DA_PESSOA, motivo)
export const ehMotivoSemNome = (motivo: unknown): motivo is MotivoSemNome =>
  typeof motivo === 'string' && Object.hasOwn(MOTIVOS_SEM_NOME, motivo)

const MOTIVOS: Readonly<Record<string, string>> = { ...MOTIVOS_DA_PESSOA, ...MOTIVOS_SEM_NOME }

/**
 * An unknown code is shown as it is, and an empty or absent one gets the fixed text. Object.hasOwn
 * keeps inherited names such as toString from passing for a reason.
 */
export const textoDoMotivo = (motivo: string | undefined): string =>
  motivo ? (Object.hasOwn(MOTIVOS, motivo) ? MOTIVOS[motivo]! : motivo) : 'motivo não informado'

export interface LinhaDaTentativa {
  id: string
  /**
   * The latest moment the line stands for; lines are sorted by it.
   */
  emMs: number
  primeiraEmMs: number
  eventoId: string
  eventoData: string
  /** Nulo quando ninguém foi identificado. */
  prestadorId: string | null
  quem: string
  acao: 'check-in' | 'check-out' | '—'
  via: 'CPF' | 'rosto' | '—'
  motivo: string
  detalhe: string
  vezes: number
}

export const HORA_MS = 3_600_000
const ACOES = { entrada: 'check-in', saida: 'check-out' } as const
const VIAS = { cpf: 'CPF', rosto: 'rosto' } as const

/**
 * Falls back from the last attempt to the start of the hour: horaIndice 10 gives 36,000,000 ms.
 * Number.isFinite refuses undefined and NaN, so a record with neither value gets 0 and sorts as
 * the oldest.
 */
const momentoDa = ({ ultimaEmMs, horaIndice }: TentativaDePorta): number =>
  [ultimaEmMs, horaIndice * HORA_MS].find(Number.isFinite) ?? 0

function linhasDoRegistro(t: TentativaDePorta): LinhaDaTentativa[] {
  const emMs = momentoDa(t)
  const comum = { emMs, eventoId: t.eventoId, eventoData: t.eventoData }
  if (t.tipo === 'pessoa')
    return [
      {
        ...comum,
        id: t.id,
        primeiraEmMs: t.primeiraEmMs ?? emMs,
        prestadorId: t.prestadorId,
        quem: t.prestadorNome || 'Prestador',
        acao: ACOES[t.acao] ?? '—',
        via: VIAS[t.via] ?? '—',
        motivo: textoDoMotivo(t.motivo),
        detalhe: t.detalhe ?? '',
        vezes: Math.max(1, t.contagem || 1),
      },
    ]
  // A count of { rosto_nao_reconhecido: 3, cpf_nao_encontrado: 0 } gives a single line, with vezes
  // 3.
  return Object.entries(t.contagem ?? {}).flatMap(([motivo, vezes]) => {
    // Written as a negation so that NaN is dropped as well; a test for vezes <= 0 would let it
    // through.
    if (!(vezes > 0)) return []
    const peloCpf = motivo === 'cpf_nao_encontrado'
    const cpfs = (peloCpf && t.cpfsNaoEncontrados) || []
    // Several lines can come out of one record, so the reason is joined to its id to keep them
    // distinct.
    return {
      ...comum,
      id: `${t.id}:${motivo}`,
      primeiraEmMs: t.horaIndice * HORA_MS,
      prestadorId: null,
      quem: 'Sem identificação',
      acao: '—',
      via: peloCpf ? 'CPF' : 'rosto',
      motivo: textoDoMotivo(motivo),
      detalhe: cpfs.length ? `CPF digitado: ${cpfs.join(', ')}` : '',
      vezes: Math.floor(vezes),
    }
  })
}

/** Da mais nova à mais antiga. */
export const linhasDasTentativas = (registros: readonly TentativaDePorta[]): LinhaDaTentativa[] =>
  registros.flatMap(linhasDoRegistro).sort((a, b) => b.emMs - a.emMs || compararTexto(a.quem, b.quem))

export interface HistoricoDePorta {
  eventoId: string
  data: string
  localNome: string
  /**
   * Null when the person was refused at this event and has no presence in it.
   */
  presenca: PresencaDeEvento | null
  negadas: LinhaDaTentativa[]
}

/** O que houve com uma pessoa na porta, noite a noite, da mais nova à mais antiga. */
export function historicoDePortaPorEvento(
  presencas: readonly PresencaDeEvento[],
  registros: readonly TentativaDePorta[],
  nomeDoLocal: (eventoId: string) => string = () => '',
): HistoricoDePorta[] {
  // Should two presences share an eventoId, the later one in the list stays.
  const presencaDe = new Map(presencas.map(p => [p.eventoId, p]))
  const negadasDe = agruparPor(linhasDasTentativas(registros), ({ eventoId }) => eventoId)
  // Joins the events of both sources, so a night with nothing but refusals still appears; the Set
  // removes those present in both.
  return [...new Set([...presencaDe.keys(), ...negadasDe.keys()])]
    .filter(Boolean)
    .map(eventoId => {
      const presenca = presencaDe.get(eventoId) ?? null
      // The lines arrive newest first; inside one night they are put back in the order the
      // attempts began.
      const negadas = (negadasDe.get(eventoId) ?? []).toSorted((a, b) => a.primeiraEmMs - b.primeiraEmMs)
      // The presence decides date and place. Without one, the date comes from the first refusal,
      // and a night with no date at all sorts last.
      return {
        eventoId,
        data: presenca?.data ?? negadas[0]?.eventoData ?? '',
        localNome: nomeDoLocal(eventoId) || presenca?.localNome || '',
        presenca,
        negadas,
      }
    })
    .sort((a, b) => b.data.localeCompare(a.data) || a.eventoId.localeCompare(b.eventoId))
}
