/*
 * Works out what an environment can send at this moment, and why not when it can't. It reads the
 * e-mail setup, the WhatsApp connection, the sending switches and the allowed signing methods, and
 * turns each obstacle into a message for the user. Codes and links are listed apart, because a
 * link has requirements that a code does not. Document creation validates requests against this
 * same answer.
 */
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { temComoEnviar } from '@/comunicacao/avisar/servidor/contasDoAmbiente'
import {
  type ConexaoGuardada,
  DOCUMENTO_DA_CONEXAO,
  DOCUMENTO_DOS_ENVIOS,
  type EnviosPeloWhatsApp,
} from '@/comunicacao/conversas/conexao'
import { itemDeEnvioLigado } from '@/comunicacao/conversas/rotulos'
import { metodosQueSePedem } from '../ajustes/metodosDigitais'
import { metodosQueServem } from '../certificado/servidor/raizesDeConfianca'
import { METODOS } from '../envelope/metodos'
import type { CapacidadesDeEnvio } from '../tipos'
import { lerMetodosDigitais } from './config'

const SEM_EMAIL = 'O envio de e-mail não está configurado neste ambiente.'
const SEM_ENDERECO = 'O endereço público do sistema não está configurado.'
const SEM_WHATSAPP = 'O WhatsApp ainda não está conectado neste ambiente.'
const DESLIGADO = 'Os links para assinar estão desligados na Conexão do WhatsApp.'

/**
 * A reason makes the channel unavailable, and false makes it available: canal('email', false)
 * gives { canal: 'email', disponivel: true }.
 */
const canal = <C extends string>(canal: C, motivo: string | false) =>
  motivo ? { canal, disponivel: false, motivo } : { canal, disponivel: true }

/** O que este ambiente consegue mandar agora: o código, e o link. */
export async function capacidadesDoAmbiente(meios: Meios, ambiente: string): Promise<CapacidadesDeEnvio> {
  const config = `orgs/${ambiente}/config` as const
  const [comEmail, conexao, envios, metodos] = await Promise.all([
    temComoEnviar(meios, ambiente),
    meios.banco.ler<ConexaoGuardada>(`${config}/${DOCUMENTO_DA_CONEXAO}`),
    meios.banco.ler<EnviosPeloWhatsApp>(`${config}/${DOCUMENTO_DOS_ENVIOS}`),
    lerMetodosDigitais(meios.banco, ambiente),
  ])
  // This and the next two hold either false, when all is well, or the message to show, which lets
  // them be chained with || below.
  const semEmail = !comEmail && SEM_EMAIL
  const semEndereco = !meios.ajustes.enderecoPublico && SEM_ENDERECO
  const semWhatsApp = !conexao?.conectado && SEM_WHATSAPP
  // The first obstacle in each chain is the one shown: with WhatsApp disconnected and no public
  // address, the link reports the connection. A code carries no address, so canais ignores
  // semEndereco.
  return {
    canais: [canal('email', semEmail), canal('whatsapp', semWhatsApp)],
    metodos: metodosQueSePedem(metodos, metodosQueServem(meios, [...METODOS])),
    links: [
      canal('link', false),
      canal('painel', false),
      canal('email', semEmail || semEndereco),
      canal('whatsapp', semWhatsApp || semEndereco || (!itemDeEnvioLigado(envios, 'assinaturas_link') && DESLIGADO)),
    ],
  }
}
