import { unirNaLista } from '@nuvem/cliente/banco'
import { SEMPRE } from '@nuvem/comum/anteriores'
import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import { ehFreelancer } from '@/cadastro/vinculo'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { addItem, updateItem } from '@/data/gravacao/itens'
import { lerVersaoAnterior } from '@/data/gravacao/leituraAnterior'
import { gravarEmLote, type ItemDoLote } from '@/data/gravacao/lote'
import { trocar } from '@/data/gravacao/mudancasDaEdicao'
import { refazerSeMudou } from '@/data/gravacao/refazerSeMudou'
import { novoDocumento } from '@/data/leituras/referencias'
import { historicoDaJornada } from '../jornada/jornadaPorData'
import { diaEmQueFoiEncerrada, lotacaoEmVigor } from '../jornada/lotacao'
import { mudancasDePosto, postoAoSair, valeDesdeNoPosto } from '../jornada/lotacoesVividas'
import type { Lotacao, MudancaDePosto, Posto } from '../tipos'
import { carimboDaEscala, carimboNaLotacao } from './carimbo'
import { dividiaASemana } from './conferirLotacao'
import { passadoAoDesfazer, passadoAoReabrir, passadoHerdado } from './passadoHerdado'
import { type PlanoDoRegistroExterno, planoDoRegistroExterno } from './registroExterno'

/** A escala zerada é do servidor, que a põe sozinho na lotação que nasce. */
export type DadosDaLotacao = Partial<Omit<Lotacao, 'id' | 'escalaZerada' | 'criadoEm' | 'atualizadoEm'>>

/** Sai na `window` depois de cada gravação, com as `LotacaoGravada` dela em `detail`. */
export const EVENTO_LOTACOES_GRAVADAS = 'escalas:lotacoes-gravadas'

export interface LotacaoGravada {
  escalaId: string
  dados: DadosDaLotacao
}

/** Toda gravação que muda a escala de alguém passa por aqui: é por ela que se pergunta pela jornada do contrato. */
export function anunciarLotacoes(gravadas: readonly LotacaoGravada[]): void {
  globalThis.dispatchEvent?.(new CustomEvent<readonly LotacaoGravada[]>(EVENTO_LOTACOES_GRAVADAS, { detail: gravadas }))
}

export interface OpcoesDaGravacao {
  motivo?: string
  desfazer?: boolean
  /** O primeiro dia em que já não vale, de quem a encerra. */
  encerradaEm?: Dia
  /** A lotação como se acabou de reler: se um colega a mudar antes de esta gravação chegar, `refazerSeMudou` refaz a conta. */
  relida?: Lotacao
  /** Os dias antes de `aPartirDe` continuam no posto e na jornada de `atual`. Sem ela, o que se grava sempre foi assim. */
  troca?: { atual: Lotacao; aPartirDe: Dia }
  /** As mudanças de posto que vêm depois da que se grava, cada uma com o seu dia. */
  seguintes?: readonly MudancaDePosto[]
  escalas?: readonly Lotacao[]
  podeGravarPeriodo?: boolean
  admissao?: Dia
}

/** Um registro só muda para vários postos, cada um do seu dia, com uma escrita para cada um. */
export const escritasDosPostos = (id: string, mudancas: readonly MudancaDePosto[]): ItemDoLote[] =>
  mudancas.map(data => ({ name: 'escalas', id, data, atualizar: true }))

/** Sem id, cria. Nada espera resposta antes de ir para a fila: serve também sem rede. */
export async function gravarLotacao(
  id: string | null | undefined,
  dados: DadosDaLotacao,
  {
    motivo,
    desfazer,
    encerradaEm,
    relida,
    troca,
    seguintes = [],
    escalas = [],
    podeGravarPeriodo,
    admissao,
  }: OpcoesDaGravacao = {},
): Promise<string> {
  const porque = { motivo, desfazer, encerradaEm }
  const alteracaoDaEscala = relida && !dados.status ? carimboNaLotacao(relida, porque) : carimboDaEscala(porque)
  if (!id) return (await criarLotacao({ ...dados, alteracaoDaEscala }, escalas, podeGravarPeriodo, admissao)).id
  const campos = {
    ...dados,
    alteracaoDaEscala: relida ? trocar(relida.alteracaoDaEscala, alteracaoDaEscala) : alteracaoDaEscala,
    ...(troca && historicoDaJornada(troca.atual, dados, troca.aPartirDe)),
    valeDesde: troca ? valeDesdeNoPosto(troca.atual, dados.postoId, troca.aPartirDe, hoje()) : SEMPRE,
  }
  await updateItem('escalas', id, campos, null, escritasDosPostos(id, seguintes))
  anunciarLotacoes([{ escalaId: id, dados }])
  return id
}

interface MudancaDaLotacao {
  dados: DadosDaLotacao
  opcoes?: OpcoesDaGravacao
}

/**
 * Muda a lotação como está agora, e não como a tela a mostrava. `conta` recebe-a relida, ou nada, se sem sinal não há cópia dela, e
 * responde nulo se já não há o que mudar.
 */
export const mudarLotacao = (
  id: string,
  conta: (relida: Lotacao | undefined) => MudancaDaLotacao | null,
): Promise<boolean> =>
  refazerSeMudou(async () => {
    const guardada = await lerVersaoAnterior('escalas', id)
    const relida = guardada ? ({ ...guardada, id } as Lotacao) : undefined
    const mudanca = conta(relida)
    if (mudanca) await gravarLotacao(id, mudanca.dados, { ...mudanca.opcoes, relida })
    return !!mudanca
  })

const copiaDoPlano = ({ copiarDe }: PlanoDoRegistroExterno) =>
  copiarDe && { registroExterno: copiarDe.lista, registroExternoDe: copiarDe.id }

async function acrescentarPeriodos(id: string, { acrescentar }: PlanoDoRegistroExterno): Promise<void> {
  for (const origem of acrescentar)
    await updateItem('escalas', id, { registroExterno: unirNaLista(...origem.lista), registroExternoDe: origem.id })
}

/** As duas juntas: recusada uma, a pessoa não fica sem lotação, nem com duas. */
async function criarDeixando(nova: DadosDaLotacao, deixa: Lotacao): Promise<string> {
  const { id } = novoDocumento('escalas')
  const encerradaEm = nova.noPostoDesde
  const encerrada = {
    status: 'Inativo',
    ...postoAoSair(deixa, encerradaEm),
    ...(encerradaEm && { valeDesde: encerradaEm }),
    alteracaoDaEscala: carimboDaEscala({ encerradaEm }),
  }
  await gravarEmLote([
    { name: 'escalas', id, data: nova, criar: true },
    { name: 'escalas', id: deixa.id, data: encerrada, atualizar: true },
  ])
  return id
}

/** Quem se tirou hoje de um posto depois do turno só amanhã é do novo: senão faltaria nele hoje. */
function livreDesde({ funcionarioId, tipoJornada }: DadosDaLotacao, escalas: readonly Lotacao[]): Dia | undefined {
  if (ehFreelancer({ tipoJornada })) return undefined
  const acabaram = escalas.filter(l => l.funcionarioId === funcionarioId && !ehFreelancer(l)).map(diaEmQueFoiEncerrada)
  return acabaram.find(dia => dia > hoje())
}

export async function criarLotacao(
  escrita: DadosDaLotacao,
  escalas: readonly Lotacao[],
  podeGravarPeriodo?: boolean,
  admissao?: Dia,
  deixa?: Lotacao,
): Promise<{ id: string; aviso: string | null }> {
  const noPostoDesde = escrita.noPostoDesde ?? livreDesde(escrita, escalas)
  const dados = { ...escrita, ...(noPostoDesde && { noPostoDesde }) }
  const plano = planoDoRegistroExterno({ funcionarioId: dados.funcionarioId ?? '' }, escalas, podeGravarPeriodo)
  const nova = {
    alteracaoDaEscala: carimboDaEscala(),
    ...passadoHerdado(dados, escalas, noPostoDesde ?? hoje(), admissao),
    ...dados,
    ...copiaDoPlano(plano),
  }
  const id = await (deixa && !plano.recusa ? criarDeixando(nova, deixa) : addItem('escalas', nova))
  anunciarLotacoes([{ escalaId: id, dados }])
  await acrescentarPeriodos(id, plano)
  const aviso = `${plano.recusa} A lotação foi criada; enquanto a anterior estiver ativa, os dias continuam valendo.`
  return { id, aviso: plano.recusa && aviso }
}

const outrasDaPessoa = (lotacao: Lotacao, escalas: readonly Lotacao[]): Lotacao[] =>
  escalas.filter(({ id, funcionarioId }) => funcionarioId === lotacao.funcionarioId && id !== lotacao.id)

/** Sem `ultimoDia`, a lotação valeu até ontem. */
export async function encerrarLotacao(
  lotacao: Lotacao,
  escalas: readonly Lotacao[],
  podeGravarPeriodo?: boolean,
  ultimoDia?: Dia,
): Promise<void> {
  const planos = outrasDaPessoa(lotacao, escalas)
    .filter(({ status }) => status === 'Ativo')
    .map(outra => ({ id: outra.id, ...planoDoRegistroExterno(outra, escalas, podeGravarPeriodo) }))
  const recusa = planos.find(plano => plano.recusa)?.recusa
  if (recusa) throw new Error(`Não encerrei: ${recusa}`)
  for (const plano of planos) {
    const copia = copiaDoPlano(plano)
    if (copia) await updateItem('escalas', plano.id, copia)
    await acrescentarPeriodos(plano.id, plano)
  }
  const encerradaEm = ultimoDia && somarDias(ultimoDia, 1)
  await mudarLotacao(lotacao.id, (relida = lotacao) => ({
    dados: { status: 'Inativo', ...postoAoSair(relida, encerradaEm) },
    opcoes: { encerradaEm, troca: encerradaEm ? { atual: relida, aPartirDe: encerradaEm } : undefined },
  }))
}

/** Sem `posto`, ele não é conferido; nulo é um posto que não existe mais. */
export async function reabrirLotacao(
  lotacao: Lotacao,
  escalas: readonly Lotacao[],
  posto?: Posto | null,
): Promise<void> {
  // Quem desfaz o encerramento traz a lotação de antes dele.
  const desfaz = lotacaoEmVigor(lotacao)
  const ativas = outrasDaPessoa(lotacao, escalas).filter(lotacaoEmVigor)
  await mudarLotacao(lotacao.id, (relida = lotacao) => {
    if (!ativas.every(outra => desfaz && dividiaASemana(relida, outra)))
      throw new Error('não reabri: a pessoa já tem outra lotação ativa — reabrir a deixaria em dois postos.')
    // Quem é da reserva técnica nunca teve posto.
    if (lotacao.postoId && posto !== undefined && !postoAtivo(posto))
      throw new Error(
        `não reabri: o posto ${posto?.nome ? `"${posto.nome}" ` : ''}foi desativado — escolha outro posto pela ficha.`,
      )
    if (relida !== lotacao && lotacaoEmVigor(relida)) return null
    if (!desfaz)
      return { dados: { ...passadoAoReabrir(relida, escalas, hoje()), status: 'Ativo' }, opcoes: { desfazer: true } }
    const passado = passadoAoDesfazer(relida, relida.alteracaoDaEscala?.em, escalas, hoje())
    const [primeira, ...seguintes] = mudancasDePosto(lotacao, diaEmQueFoiEncerrada(relida))
    if (!primeira) return { dados: { ...passado, status: 'Ativo' }, opcoes: { desfazer: true } }
    const { valeDesde, ...noPosto } = primeira
    const troca = { atual: relida, aPartirDe: valeDesde }
    return { dados: { ...passado, ...noPosto, status: 'Ativo' }, opcoes: { desfazer: true, troca, seguintes } }
  })
}
