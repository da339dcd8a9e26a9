import { apagarCampo, onde } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import type { Oportunidade } from '@/cadastro/clientes/lead/tipos'
import type { Cliente } from '@/cadastro/tipos'
import { ehMes } from '@/data/calendario/dias'
import { paraMs } from '@/data/calendario/fuso'
import { ehChaveDuplicada } from '@/data/chaves/duplicada'
import { recusaDaTrava } from '@/data/contador/recusaDaTrava'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem, updateItem } from '@/data/gravacao/itens'
import { lerVersaoAnterior } from '@/data/gravacao/leituraAnterior'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { cnpjValido, formatarCnpj } from '@/data/texto/documento'
import type { ItemDeEstrutura } from '@/faturamento/tipos'
import { type ClienteNoCrm, clienteDoLead } from '../leads/duplicatas'
import { comIds } from '../precos/comIds'
import type { ItemDaProposta } from '../precos/tipos'
import { type CamadaDeTextos, camadaDeTextos } from './camadas'
import type { PropostaNova } from './novaProposta'
import type { Proposta } from './tipos'

const COLECAO = 'propostas'

/** O que quem vende escreve; o resto do registro é do servidor. */
const CAMPOS = [
  'clienteId',
  'clienteNome',
  'empresaId',
  'oportunidadeId',
  'local',
  'abertura',
  'itens',
  'estrutura',
  'validadeDias',
  'prazoContratoMeses',
  'inicioVigencia',
  'regime',
  'modoTributo',
  'descontoPct',
  'supervisor',
  'convencao',
  'assinante',
  'observacao',
  'textos',
  'ocultos',
  'modeloTextoId',
  'modeloApresentacaoId',
  'apresentacao',
] as const satisfies readonly (keyof Proposta)[]

export type FormularioDaProposta = Omit<Pick<Proposta, (typeof CAMPOS)[number]>, 'itens' | 'estrutura'> & {
  itens: (ItemDaProposta & { id: string })[]
  estrutura: (ItemDeEstrutura & { id: string })[]
}

export function abrirProposta(proposta: PropostaNova): FormularioDaProposta {
  const campos = Object.fromEntries(CAMPOS.map(campo => [campo, proposta[campo]])) as Pick<
    Proposta,
    (typeof CAMPOS)[number]
  >
  return { ...campos, itens: comIds(proposta.itens), estrutura: comIds(proposta.estrutura) }
}

export const errosDaProposta = ({ clienteId }: Pick<Proposta, 'clienteId'>) => ({
  clienteId: !clienteId && 'Escolha o cliente da proposta.',
})

interface ComoGravar {
  clientes: readonly Pick<Cliente, 'id' | 'nome'>[]
  /** Os da empresa e os do modelo escolhido: da proposta só se guarda o que difere deles. */
  abaixo: CamadaDeTextos
}

function paraGravar(form: FormularioDaProposta, { clientes, abaixo }: ComoGravar) {
  const { textos, ocultos } = camadaDeTextos(form, abaixo)
  return {
    ...form,
    inicioVigencia: ehMes(form.inicioVigencia) ? form.inicioVigencia : undefined,
    textos,
    ocultos,
    modeloTextoId: form.modeloTextoId || null,
    modeloApresentacaoId: form.modeloApresentacaoId || null,
    apresentacao: form.apresentacao ?? null,
    clienteNome: clientes.find(({ id }) => id === form.clienteId)?.nome ?? '',
  }
}

interface Pedido extends ComoGravar {
  /** Nula na que ainda não se gravou. */
  guardada: Proposta | null
  aoAbrir: FormularioDaProposta
  form: FormularioDaProposta
}

/** O lead escolhido por engano mostraria como sua a proposta de outra empresa: volta à última que é dele. */
async function soltarDoLead(leadId: string, propostaId: string): Promise<void> {
  const lead = await lerVersaoAnterior('oportunidades', leadId)
  if (lead?.propostaId !== propostaId) return
  const dele = await lerUmaVez('propostas_em_lista', onde('oportunidadeId', '==', leadId))
  const [ultima] = dele
    .filter(({ id }) => id !== propostaId)
    .sort((a, b) => (paraMs(b.atualizadoEm) ?? 0) - (paraMs(a.atualizadoEm) ?? 0))
  await updateItem('oportunidades', leadId, { propostaId: ultima?.id ?? apagarCampo() })
}

/** Guarda o que se escreveu, sem mudar o que o cliente já recebeu, e devolve o id. */
export async function salvarRascunho({ guardada, aoAbrir, form, ...como }: Pedido): Promise<string> {
  const depois = paraGravar(form, como)
  const { oportunidadeId } = depois
  const ligarAoLead = (propostaId: string) => {
    // Se o lead não puder ser mudado, a proposta fica gravada do mesmo jeito.
    if (oportunidadeId) updateItem('oportunidades', oportunidadeId, { propostaId }).catch(() => {})
  }
  try {
    if (!guardada) return await addItem(COLECAO, { ...depois, status: 'Rascunho' }, ligarAoLead)
    const gravacao = gravarEdicao(COLECAO, guardada.id, paraGravar(aoAbrir, como), depois, {
      ler: (lida: Proposta) => paraGravar(abrirProposta(lida), como),
    })
    ligarAoLead(guardada.id)
    await gravacao
    const deAntes = aoAbrir.oportunidadeId
    if (deAntes && deAntes !== oportunidadeId) soltarDoLead(deAntes, guardada.id).catch(() => {})
    return guardada.id
  } catch (erro) {
    throw new Error(recusaDaTrava(erro, { colecao: COLECAO, antes: guardada, depois, oQue: 'salvar a proposta' }), {
      cause: erro,
    })
  }
}

/** Congela a que está guardada, se o preço ainda for o da tela. */
export const enviarProposta = noServidor<typeof import('./servidor/enviarProposta.funcao')>('enviarProposta')

export interface ClienteEscolhido {
  id: string
  nome: string
  frase: string
}

const jaCadastrado = (id: string, nome: string): ClienteEscolhido => ({
  id,
  nome,
  frase: `"${nome}" já está cadastrado como cliente — selecionei o cadastro que existe.`,
})

/** Cadastra o cliente com o que se sabe do lead; o que já existe é escolhido no lugar dele. */
export async function criarClienteDaProposta(
  nomeEscrito: string,
  lead: Oportunidade | null,
  clientes: readonly ClienteNoCrm[],
): Promise<ClienteEscolhido | null> {
  const nome = nomeEscrito.trim()
  if (!nome) return null
  const doLead = lead && clienteDoLead(lead, clientes)
  if (doLead) return jaCadastrado(doLead.id, doLead.nome)
  const contatoNome = lead?.contato?.trim()
  const telefone = lead?.telefone?.trim()
  const cliente: Partial<Cliente> = {
    nome,
    status: 'Ativo',
    ...(cnpjValido(lead?.cnpj) && { cnpj: formatarCnpj(lead?.cnpj), tipoPessoa: 'PJ' }),
    ...(contatoNome && { contatoNome }),
    ...(telefone && { telefone }),
  }
  try {
    const id = await addItem('clientes', cliente)
    return { id, nome, frase: `Cliente "${nome}" criado e selecionado.` }
  } catch (erro) {
    if (ehChaveDuplicada(erro)) return jaCadastrado(erro.existenteId, erro.existenteNome)
    throw erro
  }
}
