/*
 * Defines the cloud provider data that the server sends out, the form that edits it, the form's
 * checks and the short status texts. The checks take the stored state beside the form, because a
 * blank secret is acceptable once one is kept. The server runs them on the merged form before it
 * writes.
 */
import type { DocMdp } from '@/assinaturas/selar/docMdp'
import { pluralizar } from '@/data/texto/basico'
import type { ResumoDaSituacao } from '../situacao/linhaDaSituacao'

export type AmbienteDoProvedor = 'homologacao' | 'producao'

/** Quem guarda certificados na nuvem, e o que este sistema tem nele. */
export interface ProvedorDeNuvem {
  id: string
  servico: string
  marca: string
  empresa: string
  ligado: boolean
  ambiente: AmbienteDoProvedor
  segredoGuardado: boolean
  /**
   * A fragment such as "termina em 0042"; this type has no field for the secret itself.
   */
  dicaDoSegredo: string
  clientId: string
  uriHomologacao: string
  /** "" quando o provedor já saiu da lista oficial. */
  uriBase: string
}

export interface SituacaoDosProvedores {
  pscs: ProvedorDeNuvem[]
  /** Nulo enquanto ninguém a carregou neste servidor. */
  lpsc: { emitidaEm: string; assinadaPor: string; proxima: string } | null
  /** O endereço que se cadastra em cada provedor; "" sem o endereço público do servidor. */
  retorno: string
  docMdp: DocMdp
}

export interface FormularioDoProvedor {
  ligado: boolean
  clientId: string
  /** Em branco mantém o que está guardado. */
  clientSecret: string
  ambiente: AmbienteDoProvedor
  uriHomologacao: string
}

/**
 * canParse goes first because new URL throws on text that is not an address.
 */
const ehEnderecoSeguro = (texto: string): boolean => URL.canParse(texto) && new URL(texto).protocol === 'https:'

/**
 * Each field gives false or its message. A provider that is off may be saved incomplete, but a
 * test address that is not https is refused even then.
 */
export const errosDoProvedor = (
  { ligado, clientId, clientSecret, ambiente, uriHomologacao }: FormularioDoProvedor,
  { segredoGuardado, uriBase }: Pick<ProvedorDeNuvem, 'segredoGuardado' | 'uriBase'>,
) => ({
  clientId: ligado && !clientId.trim() && 'Para ligar o provedor, digite o client_id.',
  clientSecret: ligado && !clientSecret && !segredoGuardado && 'Para ligar o provedor, digite o client_secret.',
  uriHomologacao:
    (uriHomologacao.trim() && !ehEnderecoSeguro(uriHomologacao.trim())
      ? 'O endereço da API de testes começa com https://.'
      : false) ||
    (ligado && ambiente === 'homologacao' && !uriHomologacao.trim() && 'Digite o endereço da API de testes.'),
  ambiente:
    ligado && ambiente === 'producao' && !uriBase && 'Este provedor não está na lista oficial: só serve para testes.',
})

export const situacaoDoProvedor = ({ ligado, ambiente, segredoGuardado }: ProvedorDeNuvem): string => {
  if (ligado) return `ligado (${ambiente === 'producao' ? 'produção' : 'homologação'})`
  return segredoGuardado ? 'credenciais guardadas, desligado' : 'desligado'
}

/**
 * One provider in production is enough for "pronto": with two on and one of them in testing, the
 * text counts both.
 */
export function linhaDosProvedores({ pscs }: SituacaoDosProvedores): ResumoDaSituacao {
  const ligados = pscs.filter(({ ligado }) => ligado)
  if (!ligados.length) return { estado: 'falta', texto: 'Nenhum provedor de certificado em nuvem ligado' }
  const emTestes = ligados.filter(({ ambiente }) => ambiente === 'homologacao').length
  if (emTestes === ligados.length) return { estado: 'atencao', texto: 'Só há provedores ligados em homologação' }
  return { estado: 'pronto', texto: `${pluralizar(ligados.length, 'provedor ligado', 'provedores ligados')}` }
}
