/*
 * Turns an accepted proposal into a contract, with a post when one is needed, and writes the link
 * back to the proposal. After the limit check, one transaction gathers client, company and post,
 * asks planoDoContrato for a plan, tests the caller's reach over it, and creates or completes the
 * records. A refusal throws and abandons the transaction with its writes. Calling again is
 * expected: a linked proposal returns early, and a contract found by propostaOrigemId is completed
 * instead of duplicated.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Oportunidade } from '@/cadastro/clientes/lead/tipos'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import { ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { protegerCamposTravados } from '@/data/contador/gravacaoComATrava'
import { lerMarcaDaCentral } from '@/data/contador/marcaDaCentral'
import { reservarChaves } from '@/data/servidor/reservarChaves'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId, umIdOuVazio } from '@/data/servidor/umId'
import type { Posto } from '@/escalas/tipos'
import type { EncerramentoDeContrato } from '@/faturamento/contratos/contratoSituacao'
import { localDoPosto } from '@/faturamento/contratos/formulario/locais'
import { podeContinuarNoPosto } from '@/faturamento/contratos/postosQueContinuam'
import type { Contrato } from '@/faturamento/tipos'
import { atorPode, temPapel } from '@/sessao/permissoes/ator'
import { DINHEIRO } from '@/sessao/permissoes/conjuntos'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { conferirLimites } from '@/sessao/servidor/limites'
import type { Proposta } from '../../propostas/tipos'
import { empresaSemProposta, empresasAtivas, FALTA_A_EMPRESA } from '../empresaDoContrato'
import { contratoQueOPostoTinha } from '../oQueOClienteJaTem'
import { comOClienteDoContrato, numeroDoContrato, PROPOSTA_NAO_ENCONTRADA, planoDoContrato } from '../planoDoContrato'

/** Com a trava ligada, o que o cliente retém é o contador que o diz, em cada contrato. */
async function semOsCamposDoContador(t: Transacao, ambiente: string, contrato: Omit<Contrato, 'id'>): Promise<object> {
  // The mark lives on the organisation's own document; a missing document is read as having no
  // mark.
  const { centralContador } = (await t.ler<{ centralContador?: unknown }>(`orgs/${ambiente}`)) ?? {}
  if (!lerMarcaDaCentral(centralContador).trava) return contrato
  return protegerCamposTravados({ colecao: 'contratos', doc: null, modo: 'criar', antes: null, dados: contrato }).dados
}

/** O contrato, o posto e a ligação com a proposta, num commit só: clicado em dois lugares, é um contrato. */
export default funcao({
  entrada: z.object({
    propostaId: umId,
    clienteIdDoLead: umIdOuVazio.default(''),
    inicio: z.string().refine(ehDiaIso, 'Escreva o primeiro dia de serviço.').optional(),
    continuaNoPostoId: umIdOuVazio.default(''),
    empresaId: umIdOuVazio.default(''),
  }),
  // The role alone is not enough: the caller must also be able to insert and to edit, since one
  // call may create a contract and change a proposal.
  quem: ator => temPapel(ator, ...DINHEIRO) && atorPode(ator, 'inserir') && atorPode(ator, 'editar'),
  async executar({ propostaId, clienteIdDoLead, inicio, continuaNoPostoId, empresaId: escolhida }, contexto) {
    const { banco, ator } = contexto
    const raiz = `orgs/${ator.orgId}`
    recusarSe(!propostaId.trim() && PROPOSTA_NAO_ENCONTRADA)
    await conferirLimites(contexto, { cliente: clienteIdDoLead })
    return banco.transacao(async t => {
      const proposta = await t.ler<Proposta>(`${raiz}/propostas/${propostaId}`)
      // A proposal outside the caller's reach gets the same answer as one that does not exist, so
      // the reply does not tell them apart.
      if (!proposta || !estaAoAlcance('propostas', ator, { id: propostaId, dados: { ...proposta } }))
        throw recusa('A proposta não foi encontrada (pode ter sido excluída). Recarregue a página.')
      const { contratoGeradoId } = proposta
      // An already linked proposal ends here, before any check on client, company or post, and the
      // other answers in the request are ignored. If the contract has no number or can't be read,
      // the number is worked out from the proposal.
      if (contratoGeradoId) {
        const contrato = await t.ler<Contrato>(`${raiz}/contratos/${contratoGeradoId}`)
        const numero = contrato?.numero || numeroDoContrato(proposta)
        return { contratoId: contratoGeradoId, numero, criouPosto: false, jaExistia: true }
      }

      // Candidates from the sent paper, the proposal and the lead; flatMap drops the empty ones.
      // Those still registered are then looked up, because a client may have been deleted since
      // the proposal was written.
      const possiveis = [proposta.papelEnviado?.clienteId, proposta.clienteId, clienteIdDoLead].flatMap(id => id || [])
      const clientes = await t.buscar<Cliente>(`${raiz}/clientes`, { filtros: [[CAMPO_ID, 'in', possiveis]] })
      const existe = (id = '') => clientes.some(cliente => cliente.id === id)
      const continuaEm = continuaNoPostoId ? await t.ler<Posto>(`${raiz}/postos/${continuaNoPostoId}`) : null
      const empresas = await t.buscar<Empresa>(`${raiz}/empresas`)
      const doCliente: Filtro[] = [['clienteId', '==', continuaEm?.clienteId ?? '']]
      const contratos = continuaEm ? await t.buscar<Contrato>(`${raiz}/contratos`, { filtros: doCliente }) : []
      // A contract born of this same proposal must not count as the one the post had before, or a
      // repeated call would take its own result as the predecessor.
      const outros = contratos.filter(({ propostaOrigemId }) => propostaOrigemId !== propostaId)
      const anterior = continuaEm ? contratoQueOPostoTinha(continuaEm, outros) : undefined
      const empresaId = empresaSemProposta(anterior, escolhida, empresas)
      const respostas = { inicio, continuaEm, anterior, empresaId }
      const plano = planoDoContrato(comOClienteDoContrato(proposta, clienteIdDoLead, existe), hoje(), respostas)
      // The plan carries either a refusal or a contract with its post; past this line the latter
      // can be relied on.
      if (plano.recusa !== undefined) throw recusa(plano.recusa)
      // Quem leu a proposta pode não ser mais o cliente que está nela.
      recusarSe(
        !estaAoAlcance('contratos', ator, { id: '', dados: { ...plano.contrato } }) &&
          'O contrato seria de um cliente, ou de uma empresa, que o seu acesso não alcança.',
      )
      const doPosto: Filtro[] = [['contratoId', '==', continuaEm?.contratoId ?? '']]
      const encerramentos = continuaEm
        ? await t.buscar<EncerramentoDeContrato>(`${raiz}/contratos_encerramentos`, { filtros: doPosto })
        : []
      // Applies when a post was asked for. An id that finds no post is refused too; otherwise the
      // code below would take the null as a request for a new post.
      recusarSe(
        continuaNoPostoId &&
          !(
            continuaEm &&
            podeContinuarNoPosto(continuaEm, encerramentos, plano.contrato.vigenciaInicio!) &&
            continuaEm.clienteId === plano.contrato.clienteId &&
            estaAoAlcance('postos', ator, { id: continuaNoPostoId, dados: { ...continuaEm } })
          ) &&
          'O posto em que o serviço continuaria já não está ativo neste cliente. Recarregue a página.',
      )

      const criado = { criadoEm: new Date(), atualizadoEm: new Date() }
      // Finds a contract made earlier for this proposal whose link was lost. Its id and number are
      // kept, and what follows adds what it lacks.
      const [existente] = await t.buscar<Contrato>(`${raiz}/contratos`, {
        filtros: [['propostaOrigemId', '==', propostaId]],
        limite: 1,
      })
      const contratoId = existente?.id ?? novoId()
      const numero = existente?.numero || plano.contrato.numero
      if (!existente) {
        // The company is left blank without complaint when there is at most one active; with two
        // or more, someone has to choose.
        recusarSe(!plano.contrato.empresaId && empresasAtivas(empresas).length > 1 && FALTA_A_EMPRESA)
        // The number is reserved in the same transaction that creates the contract. A clash comes
        // back as a truthy value and becomes the refusal.
        recusarSe(
          (await reservarChaves(t, ator.orgId, { colecao: 'contratos', id: contratoId, dados: plano.contrato })) &&
            `Já existe outro contrato com o número ${numero}. Mude o número dele e tente de novo.`,
        )
        const { oportunidadeId } = proposta
        const lead = oportunidadeId ? await t.ler<Oportunidade>(`${raiz}/oportunidades/${oportunidadeId}`) : null
        const quemVendeu = lead?.responsavelUid && {
          vendedorId: lead.responsavelUid,
          vendedorNome: lead.responsavel ?? '',
        }
        // The seller is added after the accountant's fields are filtered. Without a lead, or
        // without someone responsible for it, the spread adds nothing.
        const contrato = { ...(await semOsCamposDoContador(t, ator.orgId, plano.contrato)), ...quemVendeu }
        t.criar(`${raiz}/contratos/${contratoId}`, { ...contrato, ...criado })
        anotarNaTrilha(t, ator, {
          acao: 'criacao',
          colecao: 'contratos',
          docId: contratoId,
          antes: null,
          depois: contrato,
        })
      }

      const { enderecos = [] } = existente ?? plano.contrato
      const naoOCita = continuaEm && !enderecos.some(({ postoId }) => postoId === continuaEm.id)
      // A new contract already gets its locations from the plan, so this addition is for one found
      // from an earlier run. The existing locations are kept and the post goes at the end.
      if (existente && naoOCita) {
        const locais = { enderecos: [...enderecos, localDoPosto(continuaEm)] }
        t.atualizar(`${raiz}/contratos/${contratoId}`, { ...locais, atualizadoEm: new Date() })
        anotarNaTrilha(t, ator, {
          acao: 'alteracao',
          colecao: 'contratos',
          docId: contratoId,
          antes: existente,
          depois: { ...existente, ...locais },
        })
      }
      // A post is created if none was chosen to continue, no location names one, and no stored
      // post belongs to this contract. The last test goes to the database and runs when the first
      // two hold.
      const criouPosto =
        !continuaEm &&
        !enderecos.some(({ postoId }) => postoId) &&
        !(await t.buscar(`${raiz}/postos`, { filtros: [['contratoId', '==', contratoId]], limite: 1 })).length
      if (criouPosto) {
        const id = novoId()
        const posto = { ...plano.posto, contratoId }
        t.criar(`${raiz}/postos/${id}`, { ...posto, ...criado })
        anotarNaTrilha(t, ator, { acao: 'criacao', colecao: 'postos', docId: id, antes: null, depois: posto })
      }

      const { clienteId } = plano.contrato
      // The proposal's client is replaced only when that client is no longer registered, or was
      // blank; a valid one stays even if the contract went to the client in the sent paper.
      const ligacao = { contratoGeradoId: contratoId, ...(!existe(proposta.clienteId) && { clienteId }) }
      t.atualizar(`${raiz}/propostas/${propostaId}`, { ...ligacao, atualizadoEm: new Date() })
      anotarNaTrilha(t, ator, {
        acao: 'alteracao',
        colecao: 'propostas',
        docId: propostaId,
        antes: proposta,
        depois: { ...proposta, ...ligacao },
      })
      const continuaNoPosto = continuaEm && { continuaNoPosto: continuaEm.nome }
      // jaExistia is also true when an older contract was completed, so it can come together with
      // criouPosto: true.
      return { contratoId, numero, criouPosto, jaExistia: !!existente, ...continuaNoPosto }
    })
  },
})
