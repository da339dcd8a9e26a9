import { passaNosFiltros } from '@nuvem/comum/consulta'
import type { DadosCrus } from '@nuvem/comum/valores'
import type { Registro } from '@nuvem/servidor/banco'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import type { Ator } from '@/sessao/permissoes/ator'
import { atoresDoAmbiente } from '@/sessao/servidor/quemAlcanca'
import { atende, conversasQueAtende, conversasQueVe, ETIQUETA_DA_FILA } from '../../conversas/visibilidade'
import type { ConversaWhatsApp } from '../../tipos'
import { caminhoDaConversa } from './mandarMensagem'

type Mudanca = Partial<Pick<ConversaWhatsApp, 'visivelPara' | 'atribuidoA'>>

/** Os filtros de cada um, feitos uma vez para todas as conversas. */
const quemAtende = (atores: readonly Ator[]) =>
  atores.filter(atende).map(quem => ({ uid: quem.uid, ve: conversasQueVe(quem), atende: conversasQueAtende(quem) }))

/** De uma pessoa que a não vê, ou dada só a quem não cuida da empresa do colaborador, a conversa ficaria sem resposta. */
function paraAlguemAVer(
  conversa: Registro<ConversaWhatsApp>,
  atendentes: ReturnType<typeof quemAtende>,
): Mudanca | null {
  const { id, visivelPara, atribuidoA, empresaDaPessoa } = conversa
  const dela = { id, dados: conversa as unknown as DadosCrus }
  const dono = atendentes.find(({ uid }) => uid === atribuidoA?.uid)
  const donoNaoVe = !!dono && !passaNosFiltros(dono.ve, dela)
  const ninguemVe =
    !!empresaDaPessoa &&
    !visivelPara.includes(ETIQUETA_DA_FILA) &&
    !atendentes.some(um => passaNosFiltros(um.atende, dela))
  if (!donoNaoVe && !ninguemVe) return null
  return {
    ...(donoNaoVe && { atribuidoA: null }),
    ...(ninguemVe && { visivelPara: [...visivelPara, ETIQUETA_DA_FILA] }),
  }
}

export async function darAQuemVeja(
  meios: Meios,
  ambiente: string,
  conversas: readonly Registro<ConversaWhatsApp>[],
): Promise<void> {
  const atendentes = quemAtende(await atoresDoAmbiente(meios, ambiente))
  for (const { id } of conversas.filter(conversa => paraAlguemAVer(conversa, atendentes)))
    await meios.banco.transacao(async t => {
      const conversa = await t.ler<ConversaWhatsApp>(caminhoDaConversa(ambiente, id))
      const mudanca = conversa && paraAlguemAVer(conversa, atendentes)
      if (mudanca) t.atualizar(caminhoDaConversa(ambiente, id), mudanca)
    })
}

/** Mudou o que alguém alcança: as resolvidas reveem-se quando o colaborador voltar a escrever. */
export const reverAsAbertas = async (meios: Meios, ambiente: string): Promise<void> =>
  darAQuemVeja(
    meios,
    ambiente,
    await meios.banco.buscar<ConversaWhatsApp>(`orgs/${ambiente}/wa_conversas`, {
      filtros: [['status', '==', 'aberta']],
    }),
  )
