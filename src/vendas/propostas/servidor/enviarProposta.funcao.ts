/*
 * Sends a proposal to the client: prices the stored draft again, gives it a number and a public
 * token, and freezes the document the client will read. Settings, texts, models and indicators are
 * read first; then one transaction reads the proposal, client and company, runs the checks, and
 * writes the proposal with its trail entry. After that commit, a second transaction moves the
 * linked lead, if there is one. A failure there comes back to the caller as `leadParado`, beside
 * the number and token of a send that already stands.
 */
import { randomBytes } from 'node:crypto'
import { novoId } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import type { Dia } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { motivoDoErro } from '@/sessao/erros/frases'
import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { DINHEIRO } from '@/sessao/permissoes/conjuntos'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { comPadroes } from '@/shell/identidade/identidade'
import { marcaDaEmpresa } from '@/shell/identidade/marcaDaIdentidade'
import { ligarPropostaAoLead, type PropostaEnviada } from '../../leads/propostaDoLead'
import { juntarCamadas, textosAbaixoDaProposta } from '../camadas'
import { congelarProposta, recusaPeloTamanho } from '../congelarProposta'
import { dadosDoDocumento, regimesDaProposta } from '../dadosDoDocumento'
import { indicadoresMedidos, mesesDeIndicadores } from '../indicadores'
import { precificarProposta } from '../precoDaProposta'
import type { Proposta } from '../tipos'

/**
 * Written in hex, each byte takes two characters, so 20 bytes give a token of 40.
 */
const BYTES_DO_TOKEN = 20

/**
 * With '2027' and 7 this gives '2027/0007'. padStart only fills, so sequence 12345 stays whole as
 * '2027/12345'.
 */
const numeroDoAno = (ano: string, sequencia: number) => `${ano}/${String(sequencia).padStart(4, '0')}`

/**
 * A proposal that does not exist and one beyond the actor's reach are refused with the same
 * sentence, so the reply does not tell them apart.
 */
async function lerAoAlcance(t: Transacao, ator: Ator, id: string): Promise<Proposta> {
  const proposta = await t.ler(`orgs/${ator.orgId}/propostas/${id}`)
  if (!proposta || !estaAoAlcance('propostas', ator, { id, dados: { ...proposta } }))
    throw recusa('Esta proposta não existe mais.')
  return proposta
}

/** O lead anda depois, num commit dele: a falha aqui não desfaz o envio. Devolve o motivo, ou nada. */
async function andarComOLead(
  { banco, ator, registro }: Pick<Contexto, 'banco' | 'ator' | 'registro'>,
  leadId: string,
  enviada: PropostaEnviada,
  dia: Dia,
): Promise<string | undefined> {
  const caminho = `orgs/${ator.orgId}/oportunidades/${leadId}` as const
  try {
    await banco.transacao(async t => {
      // The lead is read again inside this transaction, so the link is built on its current state
      // and the trail's "antes" is the state the update replaced.
      const lead = await t.ler(caminho)
      if (!lead || !estaAoAlcance('oportunidades', ator, { id: leadId, dados: { ...lead } }))
        throw recusa('o lead não existe mais')
      // The id is taken out because it is already in the path; what remains is both the update and
      // the trail's "depois".
      const { id: _, ...ligado } = ligarPropostaAoLead(
        lead,
        enviada,
        { em: agoraEmISO(), hoje: dia, por: ator.nome },
        novoId,
      )
      t.atualizar(caminho, { ...ligado, atualizadoEm: new Date() })
      anotarNaTrilha(t, ator, {
        acao: 'alteracao',
        colecao: 'oportunidades',
        docId: leadId,
        antes: lead,
        depois: ligado,
      })
    })
    return undefined
  } catch (erro) {
    // The error stops here on purpose. If it were thrown, the caller would take a committed send
    // for a failed one.
    registro.error({ erro }, 'a proposta foi enviada, mas o lead não andou')
    return motivoDoErro(erro)
  }
}

/**
 * Refaz o preço do rascunho guardado com as regras de agora, numera e congela, tudo num commit. Quem vendeu diz o total
 * que viu: se as contas mudaram entretanto, nada sai.
 */
export default funcao({
  entrada: z.object({ id: umId, totalCentavos: z.int().min(0) }),
  // Both are required: one of the DINHEIRO roles and the right to edit.
  quem: ator => temPapel(ator, ...DINHEIRO) && atorPode(ator, 'editar'),
  async executar({ id, totalCentavos }, contexto) {
    const { banco, ator, ajustes } = contexto
    const raiz = `orgs/${ator.orgId}`
    // The day is taken once and serves the price, the numbering year, the document, `enviadaEm`
    // and the lead, so a send that crosses midnight does not mix two dates.
    const dia = hoje()
    const em = agoraEmISO()
    // These reads do not depend on the proposal, so they run in parallel and before the
    // transaction. What they return is not read again inside it.
    const [baseLegal, dp, identidade, textosGuardados, modelos, meses] = await Promise.all([
      baseDoAmbiente(banco, ator.orgId),
      banco.ler(`${raiz}/config/dp`),
      banco.ler(`${raiz}/config/layout`),
      banco.buscar(`${raiz}/propostas_textos`),
      banco.buscar(`${raiz}/propostas_apresentacoes`),
      banco.buscar(`${raiz}/indicadores_operacao`, {
        ordem: [['competencia', 'desc']],
        limite: mesesDeIndicadores,
      }),
    ])
    const enviada = await banco.transacao(async t => {
      const proposta = await lerAoAlcance(t, ator, id)
      // Either sign of acceptance is enough, the status or the `aceite` record. The expression
      // yields the refusal sentence or a falsy value, which lets the send go on.
      recusarSe(
        (proposta.status === 'Aceita' || proposta.aceite) &&
          'O cliente já aceitou esta proposta. Para mandar outra, duplique-a.',
      )
      // With no client id there is no read, and an id whose client is gone also ends in null; both
      // get the same refusal.
      const cliente = proposta.clienteId ? await t.ler(`${raiz}/clientes/${proposta.clienteId}`) : null
      if (!cliente) throw recusa('Escolha o cliente da proposta.')
      const empresa = proposta.empresaId ? await t.ler(`${raiz}/empresas/${proposta.empresaId}`) : null
      // The stored settings come last and win over the defaults. With no stored document,
      // spreading null adds nothing and the defaults stand.
      const config = { ...PARAMETROS_DO_DP_PADRAO, ...dp }
      // The library of conventions is fetched only when the proposal names one.
      const convencoes = proposta.convencao?.id ? await banco.buscar<ConvencaoDaBiblioteca>('convencoes') : []
      const preco = precificarProposta(proposta, { config, convencoes, dia, baseLegal })
      // Pending items are checked before the total, because an incomplete price is no basis for a
      // comparison.
      recusarSe(
        (!preco.resultado.completo || !preco.resultado.linhas.length) && 'Resolva as pendências antes de enviar.',
      )
      const { precoNegociadoCentavos } = preco.negociacao
      // The comparison is exact, to the cent: a screen that showed 100000 is refused if the price
      // is now 100001.
      recusarSe(
        precoNegociadoCentavos !== totalCentavos &&
          `O preço agora é ${formatarCentavos(precoNegociadoCentavos)} por mês, e não o que estava na tela. Confira e envie de novo.`,
      )
      const ano = dia.slice(0, 4)
      // A number already given is kept, so sending again does not draw from the sequence. Each
      // year has its own counter, since the year is part of the path.
      const numero = proposta.numero || numeroDoAno(ano, await t.proximoNumero(`${raiz}/propostas_numeracao/${ano}`))
      const marca = marcaDaEmpresa(empresa, comPadroes(identidade))
      // The number is laid over the proposal because on a first send the stored document does not
      // have it yet.
      const dados = dadosDoDocumento({
        proposta: { ...proposta, numero },
        clienteNome: cliente.nome,
        preco,
        textos: juntarCamadas(textosAbaixoDaProposta(textosGuardados, proposta.modeloTextoId), proposta),
        indicadores: indicadoresMedidos(meses),
        regimes: regimesDaProposta(proposta, preco.parametros, baseLegal),
        enderecoDoPortal: ajustes.enderecoPublico,
        hoje: dia,
      })
      const papelEnviado = congelarProposta({
        proposta,
        dados,
        preco,
        marca: { empresa: marca.empresa, cor: marca.cor ?? null, sublinha: marca.sublinha ?? null },
        modelos,
        em,
      })
      // The size is checked on the finished frozen copy, before the update is made.
      recusarSe(recusaPeloTamanho(proposta, papelEnviado))
      // Sending again keeps the token, so the one the client already has goes on pointing to this
      // proposal.
      const tokenPublico = proposta.tokenPublico || randomBytes(BYTES_DO_TOKEN).toString('hex')
      // The values are stored and not left to be worked out later: a monthly 100000 cents is saved
      // with 1200000 a year, next to the day and the number of people.
      const envio: Partial<Proposta> = {
        numero,
        status: 'Enviada',
        clienteNome: cliente.nome,
        clienteEmail: cliente.email ?? '',
        enviadaPorUid: ator.uid,
        valores: {
          totalMensalCentavos: precoNegociadoCentavos,
          totalAnualCentavos: 12 * precoNegociadoCentavos,
          pessoas: preco.resultado.pessoas,
          enviadaEm: dia,
        },
        papelEnviado,
        tokenPublico,
      }
      t.atualizar(`${raiz}/propostas/${id}`, { ...envio, atualizadoEm: new Date() })
      // The frozen document and the token are left out of the trail entry; the other fields of the
      // send go in.
      const { papelEnviado: _, tokenPublico: __, ...naTrilha } = envio
      anotarNaTrilha(t, ator, { acao: 'alteracao', colecao: 'propostas', docId: id, antes: proposta, depois: naTrilha })
      return { numero, tokenPublico, oportunidadeId: proposta.oportunidadeId }
    })
    const { numero, tokenPublico, oportunidadeId } = enviada
    // `totalCentavos` can stand for the price here, since the transaction refused any other
    // amount.
    const leadParado = oportunidadeId
      ? await andarComOLead(contexto, oportunidadeId, { id, numero, valorMensalCentavos: totalCentavos }, dia)
      : undefined
    // The key is present only when there is a reason to tell, so callers can test for it directly.
    return { numero, tokenPublico, ...(leadParado && { leadParado }) }
  },
})
