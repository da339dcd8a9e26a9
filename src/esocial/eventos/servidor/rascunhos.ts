import { novoId } from '@nuvem/comum/caminhos'
import { iguais } from '@nuvem/comum/consulta'
import { doCatalogo } from '@/cadastro/esocial/catalogoDeEventos'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { aindaSeDescarta, estaEmAberto, estaFora } from '@/cadastro/esocial/situacoes'
import { agoraEmISO } from '@/data/calendario/fuso'
import type { AmbienteDoEvento, EventoEsocial } from '../../tipos'
import { ESPERAM_CORRECOES, trocarDependencia } from './dependencias'
import { type MesaDoEsocial, semIndefinidos } from './mesa'
import { ensaiarEvento } from './montarEvento'
import { type PedidoDeEvento, type Rascunho, tipoDoCodigo } from './tipoDeEvento'

type Evento = EventoEsocial<object>

export interface RascunhoGuardado {
  /**
   * "igual": já havia um em aberto com este conteúdo. "nada_mudou": é o que o governo já aceitou. "ja_aceito": mudou, mas
   * só "retificar" o refaz. "a_caminho": mudou, mas a versão anterior está na fila. "deixado": alguém já decidiu sobre ele,
   * e o servidor sozinho não passa por cima.
   */
  desfecho: 'criado' | 'atualizado' | 'igual' | 'nada_mudou' | 'ja_aceito' | 'a_caminho' | 'deixado'
  evento: Evento
}

export const chaveDaCorrente = (codigo: string, ambiente: AmbienteDoEvento, empresaId: string, fato: string): string =>
  [codigo, ambiente, empresaId, fato].join('|')

/** As versões de um fato, da mais nova para a mais antiga. */
export const lerCorrente = async (mesa: MesaDoEsocial, ...chaves: string[]): Promise<Evento[]> =>
  (await mesa.eventos(['chave', 'in', chaves])).sort(
    (a, b) => (b.versao ?? 1) - (a.versao ?? 1) || String(b.criadoEm).localeCompare(String(a.criadoEm)),
  )

/** De uma pessoa que passou da matriz à filial, a corrente continua a que lá começou. */
async function chavesDoFato(
  mesa: MesaDoEsocial,
  codigo: string,
  ambiente: AmbienteDoEvento,
  empresaId: string,
  fato: string,
) {
  const doVinculo = doCatalogo(codigo)?.familia === 'vinculo'
  const empresas = doVinculo ? await mesa.doEmpregador(empresaId) : [empresaId]
  return empresas.map(id => chaveDaCorrente(codigo, ambiente, id, fato))
}

/** A razão social e a empresa acompanham a entrada, mas não vão no evento. */
const comparavel = (entrada: object | undefined): unknown =>
  semIndefinidos({ ...entrada, razaoSocial: undefined, empresaId: undefined })

export const mesmaEntrada = (a: object | undefined, b: object | undefined): boolean =>
  iguais(comparavel(a), comparavel(b))

/** Tira da fila o que ainda não foi ao governo. Quem esperava por uma tabela passa a esperar a `sucessora`, se há uma. */
export async function retirarEvento(
  mesa: MesaDoEsocial,
  evento: Evento,
  situacao: 'descartado' | 'cancelado',
  motivo: string,
  sucessora?: string,
): Promise<void> {
  if (!estaFora(evento))
    throw new RecusaDoEsocial(`O ${evento.codigo} de ${evento.rotulo} já foi, ou pode ter ido, ao governo.`)
  mesa.mudarEvento(evento.id, { situacao, motivo })
  if (doCatalogo(evento.codigo)?.grupo === 1) await trocarDependencia(mesa, evento.id, sucessora)
  // O que se ia excluir afinal fica, e o afastamento que se ia corrigir também: ninguém espera por isso.
  if (evento.codigo === 'S-3000' || evento.codigo === 'S-2230')
    await trocarDependencia(mesa, evento.id, undefined, ESPERAM_CORRECOES)
}

/** A versão que vem depois de `aceito`: numa tabela é alteração; nos outros, retificação. */
export function versaoSeguinte(
  codigo: string,
  aceito: Evento | undefined,
  pedida?: Rascunho['operacao'],
): Pick<Evento, 'operacao' | 'substitui'> {
  const substitui = aceito ? { eventoId: aceito.id, recibo: aceito.recibo ?? '' } : null
  if (doCatalogo(codigo)?.grupo !== 1) return { operacao: aceito ? 'retificacao' : 'original', substitui }
  if (aceito && aceito.operacao !== 'exclusao')
    return { operacao: pedida === 'exclusao' ? pedida : 'alteracao', substitui }
  return { operacao: pedida ?? 'inclusao', substitui }
}

export const novoEvento = (codigo: string) =>
  ({ id: `${codigo}_${novoId()}`, codigo, situacao: 'rascunho', tentativas: 0, criadoEm: agoraEmISO() }) as const

/**
 * Deixa na corrente do fato um rascunho só, com este conteúdo; repetido, não faz nada. Recusa com as pendências, sem ter
 * gravado coisa alguma, o que não se deixa montar. Não se chama duas vezes para o mesmo fato na mesma transação.
 * `sumidos` são os ids dos que se excluíram só porque o fato sumiu do cadastro: se ele voltou, vão de novo.
 */
export async function guardarRascunho(
  mesa: MesaDoEsocial,
  codigo: string,
  empresaId: string,
  { fato, corrigeOAceito, ...rascunho }: Rascunho,
  sumidos: readonly string[] = [],
): Promise<RascunhoGuardado> {
  const ambiente = await mesa.ambienteLigado(empresaId)
  const { depoisDeAceito } = await tipoDoCodigo(codigo)
  const chaves = await chavesDoFato(mesa, codigo, ambiente, empresaId, fato)
  const corrente = await lerCorrente(mesa, ...chaves)
  const chave = corrente[0]?.chave ?? chaves[0]!
  const aberto = corrente.find(estaEmAberto)
  const aceito = depoisDeAceito === 'repete' ? undefined : corrente.find(({ situacao }) => situacao === 'aceito')
  const seguinte = versaoSeguinte(codigo, aceito, rascunho.operacao)
  const jaDiz = ({ entrada, operacao }: Evento) =>
    mesmaEntrada(entrada, rascunho.entrada) && (operacao === 'exclusao') === (seguinte.operacao === 'exclusao')

  if (aberto && jaDiz(aberto)) return { desfecho: 'igual', evento: aberto }
  if (aberto && (aberto.emDuvida || !aindaSeDescarta(aberto))) return { desfecho: 'a_caminho', evento: aberto }
  const [ultimo] = corrente
  const largado = ultimo?.situacao === 'descartado' || (ultimo?.situacao === 'excluido' && !sumidos.includes(ultimo.id))
  const dispensado = !aberto && largado && jaDiz(ultimo)
  if (!mesa.ator && (dispensado || aberto?.situacao === 'rejeitado'))
    return { desfecho: 'deixado', evento: aberto ?? ultimo! }
  if (aceito && jaDiz(aceito)) {
    if (aberto) await retirarEvento(mesa, aberto, 'cancelado', 'O cadastro voltou ao que o governo já tem.')
    return { desfecho: 'nada_mudou', evento: aceito }
  }
  if (aceito && !aberto && seguinte.operacao === 'retificacao' && !depoisDeAceito && !corrigeOAceito)
    return { desfecho: 'ja_aceito', evento: aceito }

  // O rejeitado foi ao governo e fica como está no histórico; o que nunca saiu daqui é reescrito.
  const reescrito = aberto?.situacao === 'rejeitado' ? undefined : aberto
  const evento: Evento = {
    ...novoEvento(codigo),
    ...(reescrito && { id: reescrito.id, criadoEm: reescrito.criadoEm }),
    ...rascunho,
    ...seguinte,
    ambiente,
    empresaId,
    chave,
    versao: (corrente.find(({ recibo }) => recibo)?.versao ?? 0) + 1,
  }
  evento.avisos = await ensaiarEvento(evento, await mesa.empresa(empresaId))
  mesa.gravarEvento(evento)
  if (reescrito) return { desfecho: 'atualizado', evento }
  if (aberto) mesa.mudarEvento(aberto.id, { situacao: 'descartado', motivo: 'Gerado de novo.' })
  // Uma versão aceita serve a quem a esperava; a que o governo excluiu já não chega.
  const anterior = aberto ?? (ultimo?.recibo && ultimo.situacao !== 'excluido' ? undefined : ultimo)
  if (anterior) await trocarDependencia(mesa, anterior.id, evento.id)
  return { desfecho: 'criado', evento }
}

/** Lê o cadastro pelo `preparar` do código e guarda o rascunho. */
export async function gerarRascunho(
  mesa: MesaDoEsocial,
  {
    codigo,
    empresaId,
    ...pedido
  }: { codigo: string; empresaId: string } & Pick<PedidoDeEvento, 'referencia' | 'origem'>,
  sumidos?: readonly string[],
): Promise<RascunhoGuardado> {
  const tipo = await tipoDoCodigo(codigo)
  if (!tipo.preparar) throw new RecusaDoEsocial(`O ${codigo} não se gera por aqui.`)
  const empresa = await mesa.empresa(empresaId)
  const ambiente = await mesa.ambienteLigado(empresaId)
  return guardarRascunho(mesa, codigo, empresaId, await tipo.preparar({ ...pedido, empresa, ambiente }, mesa), sumidos)
}
