import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Lote } from '@nuvem/servidor/banco'
import type { ContaDeEnvio } from '@nuvem/servidor/correio/correio'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import type { AvisoDoSistema } from '@/data/salas/aviso'
import { normalizarConfigDaComunicacao, remetenteDoAviso } from '../configDaComunicacao'
import {
  type ConfigDaComunicacao,
  type ContaDeEmailPrincipal,
  DOCUMENTO_DA_COMUNICACAO,
  DOCUMENTO_DO_EMAIL,
  type Remetente,
  remetentePrincipal,
} from '../tipos'

/** O que só o cofre sabe de uma conta: `config` se escreve da página, e levaria a senha a outro servidor. */
export type Ligacao = Pick<ContaDeEnvio, 'host' | 'porta' | 'usuario' | 'senha'>

const nomeNoCofre = (remetenteId: string) => `email/${remetenteId}`

export const guardarLigacao = ({ cofre }: Meios, ambiente: string, remetenteId: string, ligacao: Ligacao, lote: Lote) =>
  cofre.guardar(ambiente, nomeNoCofre(remetenteId), ligacao, lote)

/** Lança quando o cofre não abre. */
export const lerLigacao = ({ cofre }: Meios, ambiente: string, remetenteId: string) =>
  cofre.ler<Ligacao>(ambiente, nomeNoCofre(remetenteId))

export const esquecerLigacao = ({ cofre }: Meios, ambiente: string, remetenteId: string, lote: Lote) =>
  cofre.apagar(ambiente, nomeNoCofre(remetenteId), lote)

/** Uma conta por onde o aviso pode sair; a do próprio servidor não tem id. */
export type ContaDoAviso = Pick<Remetente, 'nome' | 'email' | 'responderPara'> & { id?: string }

/**
 * As contas na ordem em que se tentam: a da área, e depois a principal ou, para quem não conectou nenhuma, a do servidor. O que
 * prova um endereço só sai por esta, e nunca por outra de reserva: na caixa da empresa leria o código quem não é o dono dele.
 */
export function contasDoAviso(
  { correio }: Meios,
  cfg: ConfigDaComunicacao,
  aviso: AvisoDoSistema,
  principal: ContaDeEmailPrincipal | null,
  soPor?: string,
): ContaDoAviso[] {
  const doServidor = correio.configurado ? [{ nome: '', email: correio.remetente }] : []
  if (aviso.provaOEndereco && doServidor.length) return doServidor
  const remetente = soPor ? cfg.remetentes.find(({ id }) => id === soPor) : remetenteDoAviso(cfg, aviso).remetente
  const { host, email = '', remetenteNome = '', responderPara } = principal ?? {}
  const geral = host ? [{ id: remetentePrincipal, nome: remetenteNome, email, responderPara }] : doServidor
  if (soPor && soPor !== remetentePrincipal) return remetente ? [remetente] : []
  return [...(remetente ? [remetente] : []), ...geral]
}

/** Nada, para a conta do servidor. Lança quando a senha guardada não abre. */
export async function abrirConta(
  meios: Meios,
  ambiente: string,
  { id, nome, email, responderPara }: ContaDoAviso,
): Promise<ContaDeEnvio | undefined> {
  if (!id) return undefined
  const ligacao = await lerLigacao(meios, ambiente, id).catch((erro: Error) => {
    throw new Error(`O cofre não abriu: ${erro.message}`)
  })
  if (!ligacao) throw new Error('A senha desta conta não está no cofre.')
  return { ...ligacao, nome, email, responderPara }
}

/** Para a rotina que não faz a conta de um aviso que não teria por onde sair. */
export async function temComoEnviar({ banco, correio }: Meios, ambiente: string): Promise<boolean> {
  if (correio.configurado) return true
  const config = `orgs/${ambiente}/config` as const
  const principal = await banco.ler<ContaDeEmailPrincipal>(`${config}/${DOCUMENTO_DO_EMAIL}`)
  const comunicacao = await banco.ler(`${config}/${DOCUMENTO_DA_COMUNICACAO}`)
  return Boolean(principal?.host) || normalizarConfigDaComunicacao(comunicacao, null).remetentes.length > 0
}

/** Quem administra o ambiente não mexe no servidor, mas pode ligar a conta da empresa. */
export const semComoEnviar = (): ErroDaNuvem =>
  new ErroDaNuvem(
    'failed-precondition',
    'Ainda não há e-mail por onde mandar. Conecte o da empresa em Central de Comunicação → Remetentes.',
    { naoConfigurado: 'SMTP_URL' },
  )
