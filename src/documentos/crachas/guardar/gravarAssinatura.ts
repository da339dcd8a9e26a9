import { apagarCampo } from '@nuvem/cliente/banco'
import { agoraEmISO } from '@/data/calendario/fuso'
import { setItem } from '@/data/gravacao/itens'
import type { AssinaturaDoCracha } from '../tipos'

/** Troca a assinatura da empresa inteira: sem cargo, não fica o de quem assinava antes. */
export async function gravarAssinatura(
  empresaId: string,
  { nome, cargo = '', rubricaDataUrl }: Pick<AssinaturaDoCracha, 'nome' | 'cargo' | 'rubricaDataUrl'>,
  atualizadaPor: string,
): Promise<void> {
  const assinatura = {
    nome,
    cargo: cargo.trim() || apagarCampo(),
    rubricaDataUrl,
    atualizadaEm: agoraEmISO(),
    atualizadaPor,
  }
  await setItem('config', 'crachas', { assinaturas: { [empresaId]: assinatura } })
}
