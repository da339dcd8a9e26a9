/*
 * Crosses the people on record with a group's guests to find who matches the group and is not in
 * it, and why each of them can or cannot be invited. publicoDoGrupo does the crossing, leaning on
 * the guest rules for the verdict. previaDoEnvioAutomatico turns its count of new people into the
 * text shown before automatic sending is switched on, adding the queue estimate and what is left
 * of the daily ceiling.
 */
import { diaNoFuso } from '@/data/calendario/fuso'
import { compararTexto } from '@/data/texto/basico'
import type {
  ClasseDoGrupo,
  ConvidadoDoGrupo,
  GrupoDoWhatsAppQr,
  PublicoDoGrupo,
  RitmoDosConvites,
  UsoDoDia,
} from '../tipos'
import {
  chaveDoConvidado,
  donosDosNumeros,
  ESCREVEU_SAIR,
  MESMO_CELULAR,
  noGrupo,
  nuncaConvidado,
  podeConvidar,
  rotulosDoConvidado,
  SEM_CELULAR,
} from './convidados'
import { estimativaDaFila } from './ritmo'

export const tetoDiarioDeConvites = 150
export const maximoPorGrupoNaRodada = 10

export interface PessoaDoPublico {
  tipo: ConvidadoDoGrupo['tipo']
  id: string
  nome: string
  classe: ClasseDoGrupo
  funcoes: string[]
  postoIds: string[]
  clienteIds: string[]
  empresaId: string
  situacao: string
  /** A chave da conversa com o celular dela; "" sem um que sirva. */
  chaveTel: string
  final: string
  semTelefone: string | null
  /** O que, no cadastro de prestadores, a impede de ser convidada. */
  impedimento: string | null
}

type SituacaoNoPublico = 'sem_celular' | 'saiu' | 'nunca' | 'convidado'

/**
 * podeConvidar and nova differ: someone who left the group may be invited again once the limits
 * allow, but is never nova.
 */
export interface LinhaDoPublico {
  pessoa: PessoaDoPublico
  chave: string
  situacao: SituacaoNoPublico
  detalhe: string | null
  podeConvidar: boolean
  motivo: string | null
  /** Nunca foi convidada, e nada a impede: é a ela que o envio automático manda o link. */
  nova: boolean
}

type GrupoComPublico = Partial<Pick<GrupoDoWhatsAppQr, 'publico' | 'classe' | 'convidados'>>

/**
 * A group without classe or without posto does not filter by that field; with neither, everyone
 * matches.
 */
const ehDoPublico = (
  { classe, postoIds }: PessoaDoPublico,
  publico: PublicoDoGrupo | undefined,
  doGrupo: ClasseDoGrupo | undefined,
): boolean => (!doGrupo || classe === doGrupo) && (!publico?.posto || postoIds.includes(publico.posto))

/**
 * The caller has already skipped those in the group, so a saiuEm found here means the person is
 * out now.
 */
function situacaoDe(
  { chaveTel, semTelefone }: PessoaDoPublico,
  convidado: ConvidadoDoGrupo | undefined,
): [SituacaoNoPublico, string | null] {
  if (!chaveTel) return ['sem_celular', semTelefone || SEM_CELULAR]
  if (convidado?.saiuEm) return ['saiu', null]
  // Someone left out at creation and never sent an invitation counts as 'nunca' again, keeping the
  // old motivo as detail. That detail does not block: if the record now has a mobile, the person
  // may be invited.
  if (!convidado || nuncaConvidado(convidado)) return ['nunca', convidado?.motivo ?? null]
  return ['convidado', [rotulosDoConvidado[convidado.situacao], convidado.motivo].filter(Boolean).join(' — ')]
}

/** Quem combina com o grupo e não está nele. */
export function publicoDoGrupo(
  pessoas: readonly PessoaDoPublico[] | null | undefined,
  grupo: GrupoComPublico | null | undefined,
  agoraMs: number,
  pediramSair: ReadonlySet<string> = new Set(),
) {
  const { publico: filtro, classe, convidados = {} } = grupo ?? {}
  // A person listed twice under the same key counts once, and the later entry replaces the earlier
  // one.
  const doPublico = new Map(
    (pessoas ?? [])
      .filter(pessoa => ehDoPublico(pessoa, filtro, classe))
      .map(pessoa => [chaveDoConvidado(pessoa), pessoa]),
  )
  // A fresh map, so the additions made in the loop do not touch the group's record.
  const donos = donosDosNumeros(convidados)
  const faltam: LinhaDoPublico[] = []
  for (const [chave, pessoa] of doPublico) {
    const convidado = Object.hasOwn(convidados, chave) ? convidados[chave] : undefined
    if (convidado && noGrupo(convidado)) continue
    const [situacao, detalhe] = situacaoDe(pessoa, convidado)
    // The first reason that holds is the one shown. The missing mobile comes first because an
    // empty chaveTel means nothing to the lookups below it. A number with no owner falls back to
    // the person's own chave, and so does not count as shared.
    const motivo =
      (!pessoa.chaveTel && detalhe) ||
      (pediramSair.has(pessoa.chaveTel) && ESCREVEU_SAIR) ||
      pessoa.impedimento ||
      ((donos.get(pessoa.chaveTel) ?? chave) !== chave && MESMO_CELULAR) ||
      podeConvidar(convidado, agoraMs).motivo ||
      null
    // Reserves the number for the rest of the loop: of two new people with the same mobile, the
    // first in the incoming order is eligible and the second gets MESMO_CELULAR. Sorting by name
    // comes afterwards and does not affect who wins.
    if (!motivo) donos.set(pessoa.chaveTel, chave)
    faltam.push({
      pessoa,
      chave,
      situacao,
      detalhe,
      motivo,
      podeConvidar: !motivo,
      nova: situacao === 'nunca' && !motivo,
    })
  }
  faltam.sort((a, b) => compararTexto(a.pessoa.nome, b.pessoa.nome))
  // Only people in the group were skipped, so the difference gives those inside: 8 matching and 7
  // missing leave 1.
  return {
    faltam,
    dentro: doPublico.size - faltam.length,
    publico: doPublico.size,
    novos: faltam.filter(({ nova }) => nova).length,
  }
}

/** A quem o envio automático ainda mandaria o link: só a gente da classe dos marcados, que é a do grupo. */
export function semOsMarcados(
  pessoas: readonly PessoaDoPublico[],
  marcados: readonly Pick<PessoaDoPublico, 'tipo' | 'id'>[],
): PessoaDoPublico[] {
  const jaMarcados = new Set(marcados.map(chaveDoConvidado))
  // Collects the classes of the marked people; with nobody marked it is empty, and so is the
  // result.
  const doGrupo = new Set(pessoas.flatMap(pessoa => (jaMarcados.has(chaveDoConvidado(pessoa)) ? [pessoa.classe] : [])))
  return pessoas.filter(pessoa => doGrupo.has(pessoa.classe) && !jaMarcados.has(chaveDoConvidado(pessoa)))
}

/** Quantos convites ainda podem sair hoje. */
export const cabemHoje = (uso: UsoDoDia | null | undefined, agoraMs: number): number =>
  uso?.dia === diaNoFuso(agoraMs) ? Math.max(0, tetoDiarioDeConvites - uso.convites) : tetoDiarioDeConvites

const CADENCIA = 'de hora em hora, das 8h às 21h'

/** O que acontece a quem liga "Mandar o link sozinho" neste grupo. */
export function previaDoEnvioAutomatico(
  pessoas: readonly PessoaDoPublico[] | null | undefined,
  grupo: GrupoComPublico | null | undefined,
  agoraMs: number,
  pediramSair?: ReadonlySet<string>,
  conector?: { ritmo?: Partial<RitmoDosConvites>; usoDoDia?: UsoDoDia } | null,
): { n: number; texto: string } {
  const { novos: n } = publicoDoGrupo(pessoas, grupo, agoraMs, pediramSair)
  if (!n)
    return {
      n,
      texto: `Ao ligar, ninguém recebe convite agora: o público inteiro já está no grupo ou já foi convidado. Daqui em diante, quem entrar no cadastro e combinar com o grupo recebe o link sozinho (a rotina roda ${CADENCIA}).`,
    }
  const quem = n === 1 ? 'pessoa recebe' : 'pessoas recebem'
  // Removes the opening count, since the sentence already gives it: "30 convites, cerca de 20 por
  // hora…" becomes "cerca de 20 por hora…". The pattern follows the wording of estimativaDaFila,
  // and both must change together.
  const fila = estimativaDaFila(n, conector?.ritmo).replace(/^\d+ convite(\(s\)|s), /, '')
  // Usage recorded on another day counts as none. With 145 sent today 5 still fit, so a public of
  // 30 adds the sentence about the following days.
  const cabem = cabemHoje(conector?.usoDoDia, agoraMs)
  const sobra =
    n > cabem
      ? ` Hoje cabem ${cabem} (teto de ${tetoDiarioDeConvites} por dia no ambiente) — o resto sai nos dias seguintes.`
      : ''
  return {
    n,
    texto: `Ao ligar, ${n} ${quem} o convite: ${fila}${sobra} A rotina roda ${CADENCIA}, e leva no máximo ${maximoPorGrupoNaRodada} por grupo de cada vez.`,
  }
}
