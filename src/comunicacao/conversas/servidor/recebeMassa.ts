import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { agoraEmISO } from '@/data/calendario/fuso'
import { querReceberMassa } from '../../atender/robo/fala'

const contatos = (ambiente: string) => `orgs/${ambiente}/wa_contatos` as const

/**
 * De toda mensagem que chega, em qualquer dos dois números e esteja ou não o robô ligado: quem escreveu SAIR só volta a
 * receber o que a empresa começa quando ele mesmo escrever VOLTAR.
 */
export function anotarSeRecebeMassa(t: Pick<Transacao, 'mesclar'>, ambiente: string, chave: string, texto: string) {
  const recebeMassa = querReceberMassa(texto)
  if (recebeMassa !== null) t.mesclar(`${contatos(ambiente)}/${chave}`, { recebeMassa, em: agoraEmISO() })
}

/** As chaves das conversas de quem escreveu SAIR. */
export async function quemPediuParaSair(banco: Pick<Banco, 'buscar'>, ambiente: string): Promise<Set<string>> {
  const fora = await banco.buscar(contatos(ambiente), { filtros: [['recebeMassa', '==', false]] })
  return new Set(fora.map(({ id }) => id))
}

export const pediuParaSair = async (banco: Pick<Banco, 'ler'>, ambiente: string, chave: string): Promise<boolean> =>
  (await banco.ler(`${contatos(ambiente)}/${chave}`))?.recebeMassa === false
