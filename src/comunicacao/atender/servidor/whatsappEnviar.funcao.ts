/*
 * Sends what a team member writes in a conversation: an internal note, a free text or a template.
 * After the conversation is loaded for the actor, a note is just stored, while the other two open
 * the account and go out through mandarMensagem. Both of these hand over the same aoSair step,
 * which reopens the conversation and tells the robot that the team has answered.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import type { RespostaDoEnvio } from '../../contratos'
import { ehConversaSemNumero } from '../../conversas/conversaNaCaixa'
import { assinarMensagem } from '../../conversas/rotulos'
import { chaveDaConversa } from '../../conversas/telefone'
import { atende } from '../../conversas/visibilidade'
import type { MensagemWhatsApp } from '../../tipos'
import { abrirConta, textoDoModelo } from './conta'
import { conversaAVista } from './conversaAVista'
import { exigirAmbiente, umAmbiente } from './doAmbiente'
import { caminhoDaConversa, caminhoDaMensagem, exigirJanela, mandarMensagem } from './mandarMensagem'

const MAIOR_TEXTO = 4_096
const umParametro = z.string().trim().min(1).max(1_024)

export default funcao({
  entrada: z.object({
    orgId: umAmbiente,
    telefone: z.string().trim().min(1).max(200),
    texto: z.string().trim().max(MAIOR_TEXTO).default(''),
    tipo: z.enum(['texto', 'nota', 'template']),
    templateNome: z.string().max(512).optional(),
    templateIdioma: z.string().max(20).optional(),
    templateParams: z.array(umParametro).max(50).default([]),
  }),
  quem: atende,
  async executar({ orgId, telefone, texto, tipo, ...modelo }, contexto): Promise<RespostaDoEnvio> {
    const { ator, banco } = contexto
    exigirAmbiente(ator, orgId)
    // telefone may hold the id of a conversation without a number, which is used as it is;
    // anything else is turned into the conversation key.
    const conversaId = ehConversaSemNumero(telefone) ? telefone : chaveDaConversa(telefone)
    const conversa = await conversaAVista(banco, ator, conversaId)
    // The text arrives trimmed, so one made only of spaces counts as empty. A template brings its
    // own text and is let through.
    if (tipo !== 'template' && !texto) throw recusa('Escreva a mensagem.')
    const mensagemId = novoId()
    const autorNome = ator.nome

    if (tipo === 'nota') {
      const nota: Omit<MensagemWhatsApp, 'id'> = {
        conversaId,
        tipo,
        direcao: 'saida',
        texto,
        autorNome,
        em: agoraEmISO(),
      }
      // The note returns before the account is opened, so it works with no connection, and it
      // neither reopens the conversation nor touches the robot's state.
      await banco.gravar(caminhoDaMensagem(orgId, mensagemId), nota)
      return { mensagemId }
    }

    const conta = await abrirConta(contexto, orgId)
    // Enquanto alguém responde, o robô não fala por cima; e quem volta a escrever na que estava resolvida a reabre.
    const aoSair = (t: Transacao) =>
      t.mesclar(caminhoDaConversa(orgId, conversaId), {
        status: 'aberta',
        robo: { automaticasSeguidas: 0, equipeAtendeuEm: agoraEmISO() },
      })
    if (tipo === 'texto') {
      // Only free text is held to the customer's window; a template goes out without this check.
      exigirJanela(conversa)
      // The signed text is what the customer receives. The stored message keeps the text as typed,
      // with the author in a field of its own.
      const corpo = { texto: assinarMensagem(autorNome, texto) }
      await mandarMensagem(contexto, orgId, conta, {
        conversaId,
        mensagemId,
        corpo,
        aoSair,
        mensagem: { tipo, texto, autorNome },
      })
      return { mensagemId }
    }
    const { templateNome: nome, templateIdioma: idioma, templateParams: valores } = modelo
    // The schema leaves name and language optional because notes and texts do not have them, so a
    // template has to be checked here.
    if (!nome || !idioma) throw recusa('Escolha o modelo.')
    const escolhido = { nome, idioma, valores }
    // The conversation stores the template's text with its values, so it can be read there, while
    // the platform receives the name, language and values.
    const mensagem = { tipo, texto: await textoDoModelo(conta, escolhido), autorNome }
    const corpo = { modelo: escolhido }
    await mandarMensagem(contexto, orgId, conta, { conversaId, mensagemId, corpo, aoSair, mensagem })
    return { mensagemId }
  },
})
