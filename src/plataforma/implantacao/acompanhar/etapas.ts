/*
 * Reduces the state of an implantation to its five ordered steps, each with a short text and a
 * state. The counts come from three sources: area colours in the summary, links that have someone
 * on them, and applied items still waiting for a decision. Each step is first judged done or not
 * on its own, and only then does position choose the current one.
 */
import type { AplicacaoDaImplantacao, LinkDaImplantacao, ResumoDaImplantacao, SituacaoDoItem } from '../colecoes'
import { areasDoLink, situacaoDoLink } from '../links'
import { areasNoEstado } from '../resumo'
import { areasDaImplantacao } from '../tipos'
import { pessoasDoLink } from './pessoasDoLink'

/** O campo com que se fala do registro inteiro. */
export const CADASTRO_INTEIRO = '*'

/**
 * A repeated document counts as waiting too, so it holds back the system step just as an undecided
 * difference does.
 */
const ESPERAM_DECISAO: ReadonlySet<SituacaoDoItem> = new Set(['aguardando', 'documento-repetido'])

const itensEsperando = (aplicacoes: readonly Pick<AplicacaoDaImplantacao, 'itens'>[]): number =>
  aplicacoes.reduce((n, { itens }) => n + itens.filter(({ situacao }) => ESPERAM_DECISAO.has(situacao)).length, 0)

export interface Etapa {
  id: 'links' | 'respostas' | 'conferencia' | 'sistema' | 'termo'
  titulo: string
  detalhe: string
  estado: 'feita' | 'atual' | 'depois'
}

interface Andamento {
  resumo: Pick<ResumoDaImplantacao, 'situacao' | 'setores'>
  links: readonly LinkDaImplantacao[]
  aplicacoes: readonly Pick<AplicacaoDaImplantacao, 'itens'>[]
  agora: string
}

export const temAlguem = (link: LinkDaImplantacao, agora: string): boolean =>
  situacaoDoLink(link, agora) === 'ativo' && pessoasDoLink(link).length > 0

export function etapasDaImplantacao({ resumo, links, aplicacoes, agora }: Andamento): Etapa[] {
  const total = areasDaImplantacao.length
  const comLink = new Set(links.filter(link => temAlguem(link, agora)).flatMap(areasDoLink))
  // An area already begun counts as having someone even if its link has since expired or been
  // revoked. Joining both sets by area id counts an area once.
  const comecadas = new Set(areasNoEstado(resumo, 'amarelo', 'verde', 'azul').map(({ id }) => id))
  const comPessoa = areasDaImplantacao.filter(({ id }) => comecadas.has(id) || comLink.has(id)).length
  // Blue areas count as finished as well as checked, so this number can't fall when an area moves
  // from green to blue.
  const terminadas = areasNoEstado(resumo, 'verde', 'azul').length
  const conferidas = areasNoEstado(resumo, 'azul').length
  const esperando = itensEsperando(aplicacoes)
  const todasConferidas = conferidas === total
  const encerrada = resumo.situacao === 'encerrada'

  const oQueEntrou = esperando
    ? `${esperando} ${esperando === 1 ? 'espera decisão' : 'esperam decisão'}`
    : conferidas
      ? 'nada esperando decisão'
      : 'entra quando a área termina'
  const doTermo = encerrada
    ? 'implantação encerrada'
    : todasConferidas
      ? 'pronto para mandar'
      : 'depois das cinco áreas'

  const etapas: (Omit<Etapa, 'estado'> & { feita: boolean })[] = [
    {
      id: 'links',
      titulo: 'Links com as pessoas',
      detalhe: `${comPessoa} de ${total} áreas com responsável`,
      feita: comPessoa === total,
    },
    {
      id: 'respostas',
      titulo: 'Cliente responde',
      detalhe: `${terminadas} de ${total} terminadas`,
      feita: terminadas === total,
    },
    {
      id: 'conferencia',
      titulo: 'Tarvo confere',
      detalhe: `${conferidas} de ${total} conferidas`,
      feita: todasConferidas,
    },
    { id: 'sistema', titulo: 'Entra no sistema', detalhe: oQueEntrou, feita: todasConferidas && !esperando },
    { id: 'termo', titulo: 'Termo de conclusão', detalhe: doTermo, feita: encerrada },
  ]
  // The first undone step is the current one, and a later step already done stays done: done,
  // undone, done, undone, undone gives feita, atual, feita, depois, depois. With everything done
  // the index is -1 and no step is current.
  const atual = etapas.findIndex(({ feita }) => !feita)
  return etapas.map(({ feita, ...etapa }, i) => ({
    ...etapa,
    estado: feita ? 'feita' : i === atual ? 'atual' : 'depois',
  }))
}
