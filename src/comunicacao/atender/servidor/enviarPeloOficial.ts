import { novoId } from '@nuvem/comum/caminhos'
import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { comVinculo } from '../../conversas/comVinculo'
import { chaveDaConversa, formatarTelefone, telefoneGuardado } from '../../conversas/telefone'
import { ETIQUETA_DA_FILA } from '../../conversas/visibilidade'
import type { ConversaWhatsApp, ModeloPreenchido } from '../../tipos'
import { abrirConta, textoDoModelo } from './conta'
import { donoDoTelefone } from './donoDoTelefone'
import { caminhoDaConversa, exigirJanela, mandarMensagem } from './mandarMensagem'

interface PedidoDoSistema {
  para: { telefone: string; nome?: string }
  /** O texto só chega a quem escreveu nas últimas 24 horas. */
  corpo: { texto: string } | { modelo: ModeloPreenchido }
  autorNome?: string
  /** O item de `wa_fila`: se a plataforma disser depois que a mensagem não chegou, ele o mostra. */
  filaId?: string
  /** No commit em que a mensagem começa a sair. Se lançar, ela não sai. */
  aoComecar?: (t: Transacao, mensagemId: string) => Promise<void>
}

async function acharOuCriar({ banco }: Meios, ambiente: string, { telefone, nome }: PedidoDoSistema['para']) {
  const chave = chaveDaConversa(telefone)
  const guardado = telefoneGuardado(telefone)
  if (!chave || !guardado) throw recusa('Este telefone não serve para o WhatsApp.')
  const vinculo = await donoDoTelefone(banco, ambiente, chave)
  const nova: Omit<ConversaWhatsApp, 'id'> = {
    telefone: guardado,
    chave,
    nome: nome || vinculo?.nome || formatarTelefone(guardado),
    ...comVinculo(vinculo),
    naoLidas: 0,
    // O que o sistema manda não pede atendimento; a resposta do contato a reabre.
    status: 'resolvida',
    visivelPara: [ETIQUETA_DA_FILA],
  }
  return banco.transacao(async t => {
    const conversa = await t.ler<ConversaWhatsApp>(caminhoDaConversa(ambiente, chave))
    if (!conversa) t.gravar(caminhoDaConversa(ambiente, chave), nova)
    return conversa ?? { ...nova, id: chave }
  })
}

/** Uma mensagem que o sistema manda pelo número oficial. Volta quando a plataforma a aceitou; senão, lança o porquê. */
export async function enviarPeloOficial(
  meios: Meios,
  ambiente: string,
  { para, corpo, autorNome, filaId, aoComecar }: PedidoDoSistema,
): Promise<{ mensagemId: string }> {
  const conta = await abrirConta(meios, ambiente)
  const conversa = await acharOuCriar(meios, ambiente, para)
  if ('texto' in corpo) exigirJanela(conversa)
  const mensagemId = novoId()
  await mandarMensagem(meios, ambiente, conta, {
    conversaId: conversa.id,
    mensagemId,
    corpo,
    mensagem: {
      tipo: 'texto' in corpo ? 'texto' : 'template',
      texto: 'texto' in corpo ? corpo.texto : await textoDoModelo(conta, corpo.modelo),
      autorNome: autorNome ?? 'Aviso automático',
      ...(filaId && { filaId }),
    },
    ...(aoComecar && { aoComecar: t => aoComecar(t, mensagemId) }),
  })
  return { mensagemId }
}
