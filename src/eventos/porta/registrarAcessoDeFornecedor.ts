/*
 * Lets a supplier credential pass the door and answers with an outcome: a refusal, or the card to
 * show. The rules run first over the accesses it is given, so a refused passage builds no record
 * and writes nothing. An accepted one becomes a new item for terceiros_acessos, written through
 * the offline layer, and the same record then feeds the card.
 */
import { horaDoInstante, paraISO } from '@/data/calendario/fuso'
import { addItem } from '@/data/gravacao/itens'
import { gravarComPendencia } from '@/data/offline/gravarComPendencia'
import { dispensarPendencia } from '@/data/offline/pendencias'
import { nomeDoTotem, novoAcesso } from '../fornecedores/acessos'
import { CREDENCIAL_SEM_VALOR } from '../fornecedores/regraDosAcessos'
import type { AcessoDeTerceiro } from '../tipos'
import { type CredencialDoTotem, recusaDaPassagem } from './fornecedoresNaPorta'
import type { CartaoDaPorta, Desfecho } from './registrar'
import type { AcaoNaPorta } from './tentativas'

type Passagem = Pick<AcessoDeTerceiro, 'pessoaNome' | 'funcao' | 'empresaNome' | 'tipo'>

/**
 * An empty job or company is dropped before joining, so 'Som' with no company gives 'Som' and no
 * stray dot. Zones and plate go on the card only for an entry that came with a credential.
 */
export const cartaoDoFornecedor = (
  { pessoaNome, funcao, empresaNome, tipo }: Passagem,
  em: unknown,
  pendente: boolean,
  credencial?: Pick<CredencialDoTotem, 'zonas' | 'placa'>,
): CartaoDaPorta => ({
  nome: pessoaNome,
  tipo: tipo === 'entrada' ? 'ENTRADA LIBERADA' : 'SAÍDA REGISTRADA',
  hora: horaDoInstante(em),
  saida: tipo === 'saida',
  pendente,
  detalhe: [funcao, empresaNome].filter(Boolean).join(' · '),
  ...(tipo === 'entrada' && credencial && { zonas: credencial.zonas, placa: credencial.placa }),
})

export async function registrarAcessoDeFornecedor(
  credencial: CredencialDoTotem,
  acao: AcaoNaPorta,
  {
    totem,
    acessos,
    agora,
  }: { totem: { dispositivoId: string; nome: string }; acessos: readonly AcessoDeTerceiro[]; agora: number },
): Promise<Desfecho> {
  const recusa = recusaDaPassagem(credencial, acessos, acao)
  if (recusa) return { recusa }
  const acesso = novoAcesso(credencial, {
    credencialId: credencial.credencialId,
    tipo: acao,
    em: paraISO(agora),
    dispositivoId: totem.dispositivoId,
    aparelho: nomeDoTotem(totem.nome),
  })
  const rotulo = `${acao === 'entrada' ? 'entrada' : 'saída'} de ${credencial.pessoaNome} (fornecedor)`
  const { sincronizado, rejeitado, pendenciaId } = await gravarComPendencia(
    addItem('terceiros_acessos', acesso),
    2_500,
    rotulo,
  )
  // A rejected write becomes a refusal and its pending entry is dismissed; one that is merely not
  // synced yet still yields a card, marked pendente.
  if (rejeitado) {
    if (pendenciaId) dispensarPendencia(pendenciaId)
    return { recusa: CREDENCIAL_SEM_VALOR }
  }
  return { cartao: cartaoDoFornecedor(acesso, agora, !sincronizado, credencial) }
}
