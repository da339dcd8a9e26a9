import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Banco } from '@nuvem/servidor/banco'
import type { ContextoPublico, Meios } from '@nuvem/servidor/funcoes/funcao'
import { type DestinoDoLink, linkInvalido } from '@nuvem/servidor/links'
import { z } from 'zod'
import { COLECAO_DOS_CONTATOS, destinoDoEnvio } from '@/cadastro/clientes/contatosDoCliente'
import type { Cliente, ContatosDoCliente } from '@/cadastro/tipos'
import { cartaDoCodigo } from '@/comunicacao/avisar/servidor/cartaDoCodigo'
import { enviarAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { comPadroes } from '@/shell/identidade/identidade'

/** A quem um relatório de campo se abre, além de quem está na lista do cliente. */
export interface RelatorioAoCliente {
  clienteId: string | null | undefined
  /** A espécie do envio: quem recebe os dela abre qualquer um dos postos do cliente. */
  envio: 'operacoes.relatorio-visita' | 'operacoes.relatorio-checklist' | 'operacoes.escolta'
  /** Quem recebeu este relatório, ou ganhou acesso a ele. */
  emails: readonly string[]
}

const normalizado = (email: string): string => email.trim().toLowerCase()

/** Perguntado a cada abertura: quem sai da lista deixa de abrir na hora. */
export async function podeAbrirRelatorio(
  banco: Banco,
  ambiente: string,
  { clienteId, envio, emails }: RelatorioAoCliente,
  email: string,
): Promise<boolean> {
  const raiz = `orgs/${ambiente}`
  const [cliente, contatos] = await Promise.all([
    clienteId ? banco.ler<Cliente>(`${raiz}/clientes/${clienteId}`) : null,
    clienteId ? banco.ler<ContatosDoCliente>(`${raiz}/${COLECAO_DOS_CONTATOS}/${clienteId}`) : null,
  ])
  const doCliente = cliente
    ? [
        ...(contatos?.podemAbrirRelatorios ?? []),
        ...destinoDoEnvio({ ...cliente, contatosPorSetor: contatos?.contatosPorSetor }, envio).emails,
      ]
    : []
  return [...emails, ...doCliente].map(normalizado).includes(normalizado(email))
}

const UmToken = z.string().max(100)
const UmEmail = z.string().trim().max(200)

export const PedidoAoPortao = z.discriminatedUnion('acao', [
  z.object({ acao: z.literal('abrir'), token: UmToken, sessao: z.string().max(100) }),
  z.object({ acao: z.literal('pedirCodigo'), token: UmToken, email: UmEmail }),
  z.object({ acao: z.literal('confirmar'), token: UmToken, email: UmEmail, codigo: z.string().max(20) }),
])

export interface RespostaDoPortao<R> {
  /** Só falta provar o e-mail. */
  precisaDeCodigo?: true
  mensagem?: string
  sessao?: string
  relatorio?: R
}

const MINUTOS_DA_SESSAO = 7 * 24 * 60

/** A mesma resposta a quem pode e a quem não pode. */
const CODIGO_PEDIDO = 'Se este e-mail pode abrir o relatório, o código chega em instantes.'

async function mandarCodigo(
  meios: ContextoPublico,
  destino: DestinoDoLink,
  { clienteId }: RelatorioAoCliente,
  email: string,
): Promise<void> {
  const { ambiente } = destino
  const { nomeExibicao } = comPadroes(await meios.banco.ler(`orgs/${ambiente}/config/layout`))
  const codigo = await meios.codigos.criar(destino, email, meios.origem)
  await enviarAviso(meios, {
    ambiente,
    aviso: 'operacoes.codigo-do-relatorio',
    motivo: `${destino.finalidade}:${destino.alvo}`,
    ...(clienteId && { origem: { colecao: 'clientes', id: clienteId } }),
    para: email,
    carta: cartaDoCodigo(codigo, { empresa: nomeExibicao, paraQue: 'abrir o relatório' }),
  })
}

interface Achado<R> {
  quem: RelatorioAoCliente
  /** Com o e-mail de quem abre. */
  montar: (email: string) => Promise<R>
}

/**
 * Uma página pública que só se abre com um código mandado por e-mail. `achar` recebe o ambiente e o alvo que o link diz,
 * nunca os do pedido; nulo, quando o relatório já não existe.
 */
export async function atenderNoPortao<R>(
  contexto: ContextoPublico,
  finalidade: string,
  pedido: z.infer<typeof PedidoAoPortao>,
  achar: (destino: DestinoDoLink) => Promise<Achado<R> | null>,
): Promise<RespostaDoPortao<R>> {
  const { banco, links, codigos, origem, registro } = contexto
  const destino = await links.conferir(finalidade, pedido.token, origem)
  const achado = await achar(destino)
  if (!achado) throw linkInvalido()
  const podeAbrir = (email: string) => podeAbrirRelatorio(banco, destino.ambiente, achado.quem, email)
  if (pedido.acao === 'pedirCodigo') {
    // Sem esperar: pela demora se saberia quem recebe a carta.
    void podeAbrir(pedido.email)
      .then(pode => (pode ? mandarCodigo(contexto, destino, achado.quem, pedido.email) : undefined))
      .catch(erro => registro.error({ erro }, '[campo] o código do relatório não saiu'))
    return { mensagem: CODIGO_PEDIDO }
  }
  if (pedido.acao === 'confirmar')
    return { sessao: await codigos.conferir(destino, pedido.email, pedido.codigo, MINUTOS_DA_SESSAO, origem) }
  if (!pedido.sessao) return { precisaDeCodigo: true }
  const email = await codigos.sessao(destino, pedido.sessao)
  if (!(await podeAbrir(email)))
    throw new ErroDaNuvem('permission-denied', 'O seu acesso a este relatório acabou. Fale com quem o enviou.')
  return { relatorio: await achado.montar(email) }
}

/** O caminho de cada arquivo da pasta → um endereço que vence: o cliente não tem conta para o abrir de outro jeito. */
export async function enderecosDaPasta({ arquivos }: Meios, pastas: readonly string[]) {
  const ate = new Date(Date.now() + 24 * 3_600_000)
  const guardados = (await Promise.all(pastas.map(pasta => arquivos.listar(pasta)))).flat()
  return Object.fromEntries(guardados.map(arquivo => [arquivo.caminho, arquivos.endereco(arquivo, ate)]))
}

interface Prova {
  fotos: readonly string[]
  videos: readonly string[]
}

/**
 * As fotos e os vídeos de um checklist que o relatório mostra. Só da pasta dele: o registro veio de um telefone, e podia
 * citar o arquivo de outro. E só os citados: a foto que se tirou do checklist antes de o mandar pode ter subido na mesma.
 */
export async function enderecosDoChecklist(meios: Meios, raiz: string, execId: string, provas: readonly Prova[]) {
  const citados = new Set(provas.flatMap(({ fotos, videos }) => [...fotos, ...videos]))
  const daPasta = await enderecosDaPasta(meios, [`${raiz}/checklists/${execId}`, `${raiz}/checklists_videos/${execId}`])
  return Object.fromEntries(Object.entries(daPasta).filter(([caminho]) => citados.has(caminho)))
}
