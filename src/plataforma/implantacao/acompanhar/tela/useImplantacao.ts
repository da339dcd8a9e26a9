/*
 * Reads the summary, links, answers and applications of one client with four separate queries, and
 * joins their reading states into one through `juntarLeituras`. The caller gets the data under
 * four names, with the joint state spread beside them.
 */
import { bancoDeDados, colecaoPorCaminho, consulta, onde } from '@nuvem/cliente/banco'
import type { Registro } from '@/data/leituras/colecoes'
import { juntarLeituras } from '@/data/leituras/estado'
import { useConsulta } from '@/data/leituras/ganchos'
import {
  APLICACOES_DA_IMPLANTACAO,
  type AplicacaoDaImplantacao,
  IMPLANTACOES,
  LINKS_DA_IMPLANTACAO,
  type LinkDaImplantacao,
  RESPOSTAS_DA_IMPLANTACAO,
  type RespostaDaPergunta,
  type ResumoDaImplantacao,
} from '../../colecoes'

/**
 * It calls a hook, so it follows the rules of hooks: the calls below must stay unconditional and
 * in a fixed order. A document without an `orgId` field is not found by this filter. `T` is the
 * caller's word on the shape, with no check at run time.
 */
const useDoCliente = <T extends Registro>(colecao: string, orgId: string) =>
  useConsulta<T>(consulta(colecaoPorCaminho(bancoDeDados, colecao), onde('orgId', '==', orgId)), '[implantacao]')

/** Tudo o que se guarda da implantação de um cliente, ao vivo. */
export function useImplantacao(orgId: string) {
  const resumos = useDoCliente<ResumoDaImplantacao>(IMPLANTACOES, orgId)
  const links = useDoCliente<LinkDaImplantacao>(LINKS_DA_IMPLANTACAO, orgId)
  const respostas = useDoCliente<RespostaDaPergunta>(RESPOSTAS_DA_IMPLANTACAO, orgId)
  const aplicacoes = useDoCliente<AplicacaoDaImplantacao>(APLICACOES_DA_IMPLANTACAO, orgId)
  // The summary is the first document of its query, and is undefined when the client has none.
  return {
    resumo: resumos.data[0],
    links: links.data,
    respostas: respostas.data,
    aplicacoes: aplicacoes.data,
    ...juntarLeituras(resumos, links, respostas, aplicacoes),
  }
}
