import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { ContextoPublico } from '@nuvem/servidor/funcoes/funcao'
import type { DestinoDoLink } from '@nuvem/servidor/links'
import { cartaDoCodigo } from '@/comunicacao/avisar/servidor/cartaDoCodigo'
import { enviarAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { mandarPorWhatsApp } from '@/comunicacao/avisar/servidor/mandarPorWhatsApp'
import type { CanalDoCodigo, Signatario } from '../tipos'
import { remetenteDo } from './cartas'

type ComContato = Pick<Signatario, 'nome' | 'email' | 'celular'>

/** O contato que o código prova: é também por ele que `codigos.conferir` o procura. */
export const contatoDoCanal = ({ email, celular }: ComContato, canal: CanalDoCodigo): string =>
  (canal === 'email' ? email : celular) ?? ''

/** O que esta pessoa confirma por um canal; "", se não o usa. */
export const contatoPor = (quem: Signatario, canal: CanalDoCodigo): string =>
  quem.canais.includes(canal) ? contatoDoCanal(quem, canal).trim().toLowerCase() : ''

/** "an***@x.com.br", "(21) *****-0000": reconhece-o quem é dono dele, e mais ninguém. */
export const contatoPelaMetade = (contato: string): string =>
  contato.includes('@')
    ? contato.replace(/^(.{1,2})[^@]*@/, '$1***@')
    : contato.replace(/^(\d{2})\d*(\d{4})$/, '($1) *****-$2')

/** Manda os seis números pelo canal escolhido, e diz para onde foram. O código não fica em registro nenhum que se leia. */
export async function mandarCodigo(
  contexto: ContextoPublico,
  destino: DestinoDoLink,
  pessoa: ComContato,
  canal: CanalDoCodigo,
): Promise<string> {
  const { ambiente } = destino
  const contato = contatoDoCanal(pessoa, canal)
  recusarSe(!contato && 'Este canal não está disponível para você. Peça ajuda a quem enviou o documento.')
  const codigo = await contexto.codigos.criar(destino, contato, contexto.origem)
  const aviso = 'assinaturas.codigo'
  const documento = destino.alvo.split('/')[0]!
  const { empresa } = await remetenteDo(contexto, ambiente)
  const desfecho =
    canal === 'email'
      ? await enviarAviso(contexto, {
          ambiente,
          aviso,
          motivo: `assinatura:${documento}`,
          origem: { colecao: 'assinaturas', id: documento },
          para: contato,
          carta: cartaDoCodigo(codigo, { empresa, paraQue: 'assinar o documento' }),
        })
      : await mandarPorWhatsApp(contexto, {
          ambiente,
          aviso,
          para: { nome: pessoa.nome, telefone: contato },
          valores: [codigo],
          botao: codigo,
        })
  if (!desfecho.ok)
    throw recusa(`O código não saiu: ${desfecho.motivo}. Tente daqui a pouco, ou peça ajuda a quem enviou o documento.`)
  return contatoPelaMetade(contato)
}
