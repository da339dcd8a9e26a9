import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Lote, Registro, Transacao } from '@nuvem/servidor/banco'
import type { ContextoPublico, Meios } from '@nuvem/servidor/funcoes/funcao'
import { usuarioAtivo } from '@/sessao/permissoes/perfil'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { MENSAGEM_DE_LINK_INDISPONIVEL } from '../envelope/constantes'
import { estaNaLixeira } from '../envelope/guarda'
import { contaComoSignatario } from '../envelope/situacao'
import type { Envelope, Signatario } from '../tipos'
import { caminhoDoEnvelope, destinoDoSignatario, FINALIDADE_DA_ASSINATURA } from './caminhos'

/** Quem respondeu volta ao link para baixar o documento final. */
const DIAS_DEPOIS_DO_PRAZO = 365
const UM_DIA = 86_400_000

export const linkMorto = (): ErroDaNuvem =>
  new ErroDaNuvem('not-found', MENSAGEM_DE_LINK_INDISPONIVEL, { motivo: 'LINK_MORTO' })

/** Outro link para a mesma pessoa, porque do token só se guarda o resumo; os anteriores continuam valendo. */
export async function criarLink(
  { links, ajustes }: Pick<Meios, 'links' | 'ajustes'>,
  ambiente: string,
  { id, prazoEm }: Pick<Envelope, 'id' | 'prazoEm'>,
  signatarioId: string,
  lote?: Lote,
): Promise<string> {
  const faltam = prazoEm ? Math.max(0, Math.ceil((Date.parse(prazoEm) - Date.now()) / UM_DIA)) : 0
  const token = await links.criar(destinoDoSignatario(ambiente, id, signatarioId), faltam + DIAS_DEPOIS_DO_PRAZO, lote)
  return `${ajustes.enderecoPublico ?? ''}/assinatura/${ambiente}/${token}`
}

/** O que vem depois de "/assinatura/": é o que cabe no botão de uma mensagem. */
export const tokenDoLink = (link: string): string => link.slice(link.indexOf('/assinatura/') + '/assinatura/'.length)

/** No commit da própria mudança: entre os dois, o link antigo abriria o documento já mudado. */
export const revogarLinks = (
  { links }: Pick<Meios, 'links'>,
  t: Transacao,
  ambiente: string,
  envelopeId: string,
  signatarioId: string,
): Promise<void> => links.revogar(destinoDoSignatario(ambiente, envelopeId, signatarioId), t)

export interface LinkAberto {
  ambiente: string
  envelope: Registro<Envelope>
  signatario: Signatario
}

/** Quem já não entra no sistema não assina pela empresa com um link que guardou. */
async function aindaResponde(
  banco: Pick<ContextoPublico['banco'], 'ler'>,
  ambiente: string,
  { usuarioId }: Signatario,
): Promise<boolean> {
  return !usuarioId || usuarioAtivo(await banco.ler<PerfilDeUsuario>(`orgs/${ambiente}/usuarios/${usuarioId}`))
}

/**
 * O documento e a pessoa de um link. Enquanto está na lixeira, nenhum abre; eles voltam com o documento, e por isso não
 * se revogam ao excluir.
 */
export async function abrirLink(
  { banco, links, origem }: ContextoPublico,
  { orgId, token }: { orgId: string; token: string },
): Promise<LinkAberto> {
  const { ambiente, alvo } = await links.conferir(FINALIDADE_DA_ASSINATURA, token, origem).catch(erro => {
    throw erro.code === 'not-found' ? linkMorto() : erro
  })
  const [envelopeId = '', signatarioId] = alvo.split('/')
  const envelope = ambiente === orgId ? await banco.ler<Envelope>(caminhoDoEnvelope(ambiente, envelopeId)) : null
  const signatario = envelope?.signatarios?.find(({ id }) => id === signatarioId)
  if (!envelope || !signatario || !contaComoSignatario(signatario) || estaNaLixeira(envelope)) throw linkMorto()
  if (!(await aindaResponde(banco, ambiente, signatario))) throw linkMorto()
  return { ambiente, envelope, signatario }
}
