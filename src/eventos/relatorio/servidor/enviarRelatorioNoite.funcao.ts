/*
 * Emails the house a link to the closed report and then messages the contacts marked to receive
 * it. One transaction gathers the data, and the refusals follow, all before a link is created or
 * anything is sent. The email decides the outcome: if it fails, no contact is messaged and the
 * report is not marked as delivered. The delivery fields saved at the end are the ones the
 * report's trail reads.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { ClienteDeEvento } from '@/cadastro/clienteDeEvento'
import { enviarAviso, motivoPorExtenso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { mandarPorWhatsApp } from '@/comunicacao/avisar/servidor/mandarPorWhatsApp'
import { agoraEmISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { umId } from '@/data/servidor/umId'
import { primeiroNome } from '@/data/texto/basico'
import { type BibliotecasDosEventos, emailEmUso } from '../../ajustes/bibliotecas'
import { lerNoiteDaPessoa } from '../../noite/servidor/noiteNaMesa'
import { preencherTexto } from '../../textos/preencherTexto'
import type { EventosConfig } from '../../tipos'
import type { RelatorioDaNoite } from '../../tiposDaNoite'
import { preencheRelatorio } from '../direitos'
import { caminhoDoLink, porqueNaoEntrega } from '../entrega'
import { normalizarRelatorio } from '../relatorio'
import { caminhoDoRelatorio, DIAS_DO_LINK, FINALIDADE_DO_LINK, relatorioParaACasa } from './relatorioNaMesa'

export interface RespostaDoEnvio {
  ok: boolean
  para?: string
  motivo?: string
}

/** Manda o link do relatório ao e-mail da casa, e ao WhatsApp de quem o recebe nela. */
export default funcao({
  entrada: z.object({
    eventoId: umId,
    /** De cada vez que se aperta o botão: repetida, ninguém recebe outra carta. */
    chave: z.string().regex(/^[\w-]{8,64}$/),
  }),
  quem: preencheRelatorio,
  async executar({ eventoId, chave }, contexto): Promise<RespostaDoEnvio> {
    const { banco, links, ajustes, ator } = contexto
    const { orgId: ambiente } = ator
    const raiz = `orgs/${ambiente}`
    const lido = await banco.transacao(async t => {
      const evento = await lerNoiteDaPessoa(t, ator, eventoId)
      const guardado = await t.ler<RelatorioDaNoite>(caminhoDoRelatorio(ambiente, eventoId))
      // A missing record is normalised into a draft first, so it is judged by the same rule as any
      // other.
      return {
        porque: porqueNaoEntrega(normalizarRelatorio(guardado, eventoId), 'email'),
        cliente: evento.clienteId ? await t.ler<ClienteDeEvento>(`${raiz}/eventos_clientes/${evento.clienteId}`) : null,
        relatorio: await relatorioParaACasa(t, ambiente, eventoId),
        bibliotecas: await t.ler<BibliotecasDosEventos>(`${raiz}/config/eventos_modelos`),
        ajustesDosEventos: await t.ler<EventosConfig>(`${raiz}/config/eventos`),
      }
    })
    const { porque, cliente, relatorio, bibliotecas, ajustesDosEventos } = lido
    if (porque) return { ok: false, motivo: porque }
    if (!relatorio) return { ok: false, motivo: 'Este relatório não tem uma versão guardada.' }
    const para = cliente?.email?.trim()
    if (!para) return { ok: false, motivo: 'A casa não tem e-mail no cadastro. Mande o link.' }
    if (!ajustes.enderecoPublico)
      return { ok: false, motivo: 'O servidor não sabe o próprio endereço (ajuste ENDERECO_PUBLICO). Mande o link.' }

    const { evento, marca, presencas, ocorrencias } = relatorio
    // Comes after every refusal above, so a request that cannot be sent leaves no new link behind.
    const token = await links.criar({ ambiente, finalidade: FINALIDADE_DO_LINK, alvo: eventoId }, DIAS_DO_LINK)
    const caminho = caminhoDoLink(ambiente, eventoId, token)
    // Values for the text templates. A blank event name falls back to the venue. Rectifications
    // are not counted: one occurrence and its rectification are announced as 1.
    const variaveis = {
      empresa: marca.empresa,
      casa: evento.localNome,
      evento: evento.nome.trim() || evento.localNome,
      data: diaBr(evento.data),
      pessoas: presencas.length,
      ocorrencias: ocorrencias.filter(({ retificaId }) => !retificaId).length,
    }
    const modelo = emailEmUso(bibliotecas, 'relatorioNoite')
    // The link stands between body and farewell as a part of its own, so it is present whatever
    // the template says.
    const partes = [
      preencherTexto(modelo.corpo, variaveis),
      `Abrir o relatório:\n${ajustes.enderecoPublico}${caminho}`,
      preencherTexto(modelo.despedida, variaveis),
    ]
    const comum = { ambiente, aviso: 'eventos.relatorio' as const }
    // The key joins the event with the key of this press of the button. Repeating the same request
    // repeats the key, while a new press gives a new one and can send again.
    const desfecho = await enviarAviso(contexto, {
      ...comum,
      chave: `relatorio-noite:${eventoId}:${chave}`,
      motivo: `relatorio_noite:${eventoId}`,
      origem: { colecao: 'eventos', id: eventoId },
      empresaId: ajustesDosEventos?.empresaEmissoraId,
      para,
      carta: { assunto: preencherTexto(modelo.assunto, variaveis), texto: partes.join('\n\n') },
    })
    if (!desfecho.ok) return { ok: false, motivo: motivoPorExtenso(desfecho.motivo) }
    // Runs one contact at a time, each with its own id in the key so that two contacts of the same
    // event do not share one. The returned result is not consulted.
    for (const { id, nome, whatsapp, recebeRelatorio } of cliente?.contatos ?? [])
      if (recebeRelatorio)
        await mandarPorWhatsApp(contexto, {
          ...comum,
          chave: `relatorio-noite:${eventoId}:${id}:${chave}`,
          para: { nome, telefone: whatsapp },
          valores: [primeiroNome(nome), marca.empresa, variaveis.data, evento.localNome],
          botao: caminho.replace('/relatorio-noite/', ''),
          origem: { colecao: 'eventos_fechamentos', id: eventoId },
        })
    // Written last, so the report says it was delivered only once the email was accepted. A second
    // sending replaces these fields, which therefore describe the latest delivery.
    await banco.atualizar(caminhoDoRelatorio(ambiente, eventoId), {
      enviadoVia: 'email',
      enviadoEm: agoraEmISO(),
      enviadoPor: ator.nome,
      tokenCriadoEm: agoraEmISO(),
    } satisfies Partial<RelatorioDaNoite>)
    return { ok: true, para }
  },
})
