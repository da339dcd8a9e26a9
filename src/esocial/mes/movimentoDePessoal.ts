/*
 * Summarises the personnel events for display. movimentoDePessoal reduces each chain of versions
 * to the one event that most needs attention, gives it one of three states and sorts the results
 * into groups. The sentence and the badges are then derived from that result alone, so counts and
 * wording cannot drift apart.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import type { EventoEsocial, SituacaoDoEventoEsocial } from '../tipos'

/**
 * The order here is the order of display. An event whose code is in no group appears neither in
 * the lists nor in the total. The desinencia is the gender ending that completes "aceit" and
 * "recusad".
 */
const GRUPOS = [
  { id: 'admissao', codigos: ['S-2190', 'S-2200'], singular: 'admissão', plural: 'admissões', desinencia: 'a' },
  { id: 'alteracao', codigos: ['S-2205', 'S-2206'], singular: 'alteração', plural: 'alterações', desinencia: 'a' },
  { id: 'afastamento', codigos: ['S-2230'], singular: 'afastamento', plural: 'afastamentos', desinencia: 'o' },
  {
    id: 'desligamento',
    codigos: ['S-2298', 'S-2299'],
    singular: 'desligamento',
    plural: 'desligamentos',
    desinencia: 'o',
  },
  { id: 'exclusao', codigos: ['S-3000'], singular: 'exclusão', plural: 'exclusões', desinencia: 'a' },
]

/**
 * Also the sort order of the items: refused ones come first and accepted ones last.
 */
const ESTADOS = ['recusado', 'a_caminho', 'aceito'] as const

/** Da que menos pesa à que mais: o que ainda pede alguma coisa esconde a versão aceita da mesma corrente. */
const PRECEDENCIA: readonly SituacaoDoEventoEsocial[] = [
  'aceito',
  'rascunho',
  'aguardando_dependencia',
  'na_fila',
  'enviado',
  'rejeitado',
]

/**
 * Gives -1 for a situation that PRECEDENCIA does not list, which movimentoDePessoal uses to drop
 * the event.
 */
const peso = ({ situacao }: EventoEsocial) => PRECEDENCIA.indexOf(situacao)

function itemDoMovimento({ id, codigo, rotulo, situacao, ambiente, recibo, ...evento }: EventoEsocial) {
  const aceito = situacao === 'aceito'
  // Whatever is neither accepted nor rejected counts as on its way, drafts included.
  const emAberto = situacao === 'rejeitado' ? 'recusado' : 'a_caminho'
  return {
    id,
    codigo,
    situacao,
    ambiente,
    recibo,
    nome: rotulo?.trim() || codigo,
    estado: aceito ? 'aceito' : emAberto,
    quando: aceito ? evento.aceitoEm : evento.criadoEm,
    comAviso: aceito && !!evento.ocorrencias?.length,
  } as const
}

/**
 * Versions of one chain share code and chave; without a chave the event stands alone under its id.
 * With version 1 aceito (weight 0) and version 2 rejeitado (weight 5), the rejected one represents
 * the chain. On equal weight the higher version wins, and a missing version counts as 1.
 */
export function movimentoDePessoal(eventos: readonly EventoEsocial[]) {
  const correntes = agruparPor(
    eventos.filter(evento => peso(evento) >= 0),
    ({ codigo, chave, id }) => `${codigo} ${chave ?? id}`,
  )
  const todos = [...correntes.values()]
    .map(versoes =>
      itemDoMovimento(versoes.toSorted((a, b) => peso(b) - peso(a) || (b.versao ?? 1) - (a.versao ?? 1))[0]!),
    )
    .sort((a, b) => ESTADOS.indexOf(a.estado) - ESTADOS.indexOf(b.estado) || compararTexto(a.nome, b.nome))
  const grupos = GRUPOS.flatMap(grupo => {
    const itens = todos.filter(({ codigo }) => grupo.codigos.includes(codigo))
    const com = (estado: string) => itens.filter(item => item.estado === estado).length
    return itens.length
      ? { ...grupo, itens, aceitos: com('aceito'), aCaminho: com('a_caminho'), recusados: com('recusado') }
      : []
  })
  return { grupos, total: grupos.reduce((soma, { itens }) => soma + itens.length, 0) }
}

export type MovimentoDePessoal = ReturnType<typeof movimentoDePessoal>

export const fraseDoMovimento = ({ grupos }: MovimentoDePessoal): string =>
  grupos
    .flatMap(({ singular, plural, desinencia, aceitos, aCaminho, recusados }) => {
      // For admissions, 1 gives "1 admissão aceita" and 3 gives "3 admissões aceitas". Zero gives
      // an empty string, filtered out before joining. "a caminho" is passed as its own plural
      // because it takes no final s.
      const parte = (n: number, um: string, varios = `${um}s`) =>
        n ? `${n} ${n === 1 ? `${singular} ${um}` : `${plural} ${varios}`}` : ''
      return [
        parte(aceitos, `aceit${desinencia}`),
        parte(aCaminho, 'a caminho', 'a caminho'),
        parte(recusados, `recusad${desinencia}`),
      ]
    })
    .filter(Boolean)
    .join(', ')

export const selosDoMovimento = ({ grupos, total }: MovimentoDePessoal) => ({
  selo: grupos
    .map(({ itens, singular, plural }) => `${itens.length} ${itens.length === 1 ? singular : plural}`)
    .join(' · '),
  seloCurto: `${total} mov.`,
})
