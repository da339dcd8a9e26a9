import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { ContextoPublico } from '@nuvem/servidor/funcoes/funcao'
import { type DestinoDoLink, linkInvalido } from '@nuvem/servidor/links'
import {
  caminhoDaImplantacao,
  FINALIDADE_DA_IMPLANTACAO,
  LINKS_DA_IMPLANTACAO,
  type LinkDaImplantacao,
  type ResumoDaImplantacao,
} from '../../colecoes'
import { areasDoLink, podeReceberCodigo } from '../../links'
import { areaProtegida } from '../../questionario'
import type { AreaDaImplantacao } from '../../tipos'
import type { Respondente } from '../contrato'

export interface LinkAberto {
  destino: DestinoDoLink
  link: LinkDaImplantacao
  implantacao: ResumoDaImplantacao
  areas: AreaDaImplantacao[]
}

export const estaAberta = (implantacao: ResumoDaImplantacao | null): implantacao is ResumoDaImplantacao =>
  implantacao?.situacao === 'aberta'

/** O que o link abre. O ambiente é o que ele diz, nunca o do pedido. */
export async function abrirLink({ links, banco, origem }: ContextoPublico, token: string): Promise<LinkAberto> {
  const destino = await links.conferir(FINALIDADE_DA_IMPLANTACAO, token, origem)
  const [link, implantacao] = await Promise.all([
    banco.ler<LinkDaImplantacao>(`${LINKS_DA_IMPLANTACAO}/${destino.alvo}`),
    banco.ler<ResumoDaImplantacao>(caminhoDaImplantacao(destino.ambiente)),
  ])
  if (!link || link.revogadoEm || !estaAberta(implantacao)) throw linkInvalido()
  return { destino, link, implantacao, areas: areasDoLink(link) }
}

const semSessao = (erro: unknown): string => {
  if (erro instanceof ErroDaNuvem && erro.code === 'permission-denied') return ''
  throw erro
}

/**
 * O e-mail provado não basta: quem saiu da lista do link perde o acesso na hora. Com `quem`, a sessão tem de ser dele, ou
 * a resposta ficaria em nome de outra pessoa.
 */
export async function temSessao(
  { codigos }: Pick<ContextoPublico, 'codigos'>,
  { destino, link }: LinkAberto,
  sessao: string | undefined,
  quem?: Respondente,
): Promise<boolean> {
  if (!sessao) return false
  const contato = await codigos.sessao(destino, sessao).catch(semSessao)
  return podeReceberCodigo(link, contato) && (!quem || quem.email === contato)
}

export async function areaFechada(
  contexto: ContextoPublico,
  aberto: LinkAberto,
  area: AreaDaImplantacao,
  sessao: string | undefined,
  quem: Respondente,
): Promise<boolean> {
  return areaProtegida(area) && !(await temSessao(contexto, aberto, sessao, quem))
}
