import {
  bancoDeDados,
  consulta,
  horaDoServidor,
  type Lote,
  lerConsulta,
  lerDocumento,
  limitar,
  novoLote,
  type OpcoesDaLeitura,
  onde,
} from '@nuvem/cliente/banco'
import type { Dados } from '@nuvem/comum/valores'
import { agoraEmISO } from '@/data/calendario/fuso'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { lerAtorAtual } from '@/sessao/atual'
import { classeDoErro } from '@/sessao/erros/classes'
import { CONTA, semIndefinidos } from '../gravacao/dados'
import { lerVersaoAnterior, seVierATempo } from '../gravacao/leituraAnterior'
import { consultaDaPessoa } from '../leituras/portao'
import { colecaoDoAmbiente, docDoAmbiente } from '../leituras/referencias'
import { transacaoMedida } from '../leituras/transacao'
import { alvoDoRegistro } from '../trilha/alvo'
import {
  type Chave,
  camposChave,
  chavesAReservar,
  chavesDoRegistro,
  colecaoDasReservas,
  formasEscritas,
  idDaReserva,
  registroDaReserva,
} from './catalogo'
import { ChaveDuplicada, type DonoDaChave } from './duplicada'

export const reservaDe = (colecao: string, { especie, valor }: Chave) =>
  docDoAmbiente(colecaoDasReservas(colecao), idDaReserva(lerOrgIdAtual(), especie.tipo, valor))

const temChave = (colecao: string, dados: object | null | undefined, { especie, valor }: Chave): boolean =>
  !!dados && chavesDoRegistro(colecao, dados).some(c => c.especie.tipo === especie.tipo && c.valor === valor)

/** Sem sinal não se sabe quem tem a chave: a gravação segue, e o servidor confere a reserva quando ela chegar. */
async function seHouverSinal<T>(ler: Promise<T>): Promise<T | null> {
  try {
    return await ler
  } catch (erro) {
    if (classeDoErro(erro) === 'unavailable') return null
    throw erro
  }
}

const veSoUmaParte = (colecao: string): boolean => {
  const ator = lerAtorAtual()
  return !!ator && consultaDaPessoa(ator, colecao).crua.filtros.length > 0
}

/** Quem reservou a chave; "orfa" quando o registro que a reservou já não a tem. */
async function donoDaReserva(
  colecao: string,
  idDaReserva: string,
  chave: Chave,
  opcoes?: OpcoesDaLeitura,
): Promise<DonoDaChave | 'orfa' | null> {
  const reserva = (await lerDocumento(docDoAmbiente(colecaoDasReservas(colecao), idDaReserva), opcoes)).data<{
    ref: string
  }>()
  if (!reserva) return null
  const dono = (await lerDocumento(docDoAmbiente(colecao, reserva.ref), opcoes)).data()
  // Quem só vê uma parte não distingue o registro que não existe do que é dos outros: a chave continua tomada.
  if (!dono && veSoUmaParte(colecao)) return { id: reserva.ref, nome: 'um registro que o seu acesso não mostra' }
  return temChave(colecao, dono, chave)
    ? { id: reserva.ref, nome: alvoDoRegistro(colecao, dono!, reserva.ref) }
    : 'orfa'
}

/** Outro registro da coleção que já tem a chave, com reserva ou sem. */
export async function outroDonoDaChave(
  colecao: string,
  chave: Chave,
  id: string,
  opcoes?: OpcoesDaLeitura,
): Promise<DonoDaChave | null> {
  const { campo } = camposChave(colecao).find(c => c.especie.tipo === chave.especie.tipo)!
  const formas = [onde(campo, 'in', formasEscritas(chave)), limitar(5)]
  const ator = lerAtorAtual()
  const achados = await lerConsulta(
    ator ? consultaDaPessoa(ator, colecao, ...formas) : consulta(colecaoDoAmbiente(colecao), ...formas),
    opcoes,
  )
  const outro = achados.docs.find(doc => doc.id !== id)
  return outro ? { id: outro.id, nome: alvoDoRegistro(colecao, outro.data(), outro.id) } : null
}

/** Some com a reserva de quem já não tem a chave; se alguém a tomou nesse meio-tempo, ela fica. */
const liberarOrfa = (colecao: string, chave: Chave): Promise<void> =>
  transacaoMedida(bancoDeDados, async t => {
    const reserva = await t.get(reservaDe(colecao, chave))
    const ref = reserva.data<{ ref: string }>()?.ref
    if (ref && !temChave(colecao, (await t.get(docDoAmbiente(colecao, ref))).data(), chave)) t.delete(reserva.ref)
  })

async function conferirLivreEm(opcoes: OpcoesDaLeitura, colecao: string, chave: Chave, id: string): Promise<boolean> {
  const dono = await seHouverSinal(donoDaReserva(colecao, reservaDe(colecao, chave).id, chave, opcoes))
  if (dono && dono !== 'orfa' && dono.id !== id) throw new ChaveDuplicada(colecao, chave.especie, dono)
  const outro = await seHouverSinal(outroDonoDaChave(colecao, chave, id, opcoes))
  if (outro) throw new ChaveDuplicada(colecao, chave.especie, outro)
  if (dono === 'orfa' && opcoes.de !== 'copia') await liberarOrfa(colecao, chave)
  return !dono || dono === 'orfa'
}

/** Um cadastro antigo, sem reserva, só se descobre lendo: enquanto há servidor, vale esperar por ele. */
const ESPERA_DA_CONFERENCIA_MS = 10_000

/** Confere que a chave está livre; responde se ainda é preciso reservá-la. */
const conferirLivre = (colecao: string, chave: Chave, id: string): Promise<boolean> =>
  seVierATempo(
    () => conferirLivreEm({}, colecao, chave, id),
    () => conferirLivreEm({ de: 'copia' }, colecao, chave, id),
    ESPERA_DA_CONFERENCIA_MS,
  )

const ESCALAR = new Set(['string', 'number'])

/** O registro como fica para comparar chaves: estruturas e marcas do banco não são chave de ninguém. */
const paraComparar = (antes: object | null, depois: object): Record<string, unknown> => ({
  ...antes,
  ...Object.fromEntries(
    Object.entries(depois).map(([campo, valor]) => [campo, valor === null || ESCALAR.has(typeof valor) ? valor : '']),
  ),
})

/**
 * "criar" junta-se ao que um colega tenha criado com o mesmo id; "estrear" é recusado, e o que cita esse id continua a valer:
 * o registro existe.
 */
export type ModoDaGravacao = 'estrear' | 'criar' | 'mesclar' | 'atualizar' | 'excluir'

export function juntarRegistro(lote: Lote, colecao: string, id: string, depois: object | null, modo: ModoDaGravacao) {
  const registro = docDoAmbiente(colecao, id)
  const dados = { ...semIndefinidos(depois ?? {}), atualizadoEm: horaDoServidor() }
  if (modo === 'excluir') lote.apagar(registro, CONTA)
  else if (modo === 'estrear') lote.criar(registro, { ...dados, criadoEm: horaDoServidor() }, CONTA)
  else if (modo === 'criar') lote.gravar(registro, { ...dados, criadoEm: horaDoServidor() }, { merge: true, ...CONTA })
  else if (modo === 'mesclar') lote.gravar(registro, dados, { merge: true, ...CONTA })
  else lote.atualizar(registro, dados, CONTA)
}

interface GravacaoComChaves {
  colecao: string
  id: string
  antes: Dados | null
  depois: object | null
  modo: ModoDaGravacao
  aoGuardar?: (id: string) => void
  juntarAoLote?: (lote: Lote) => void
}

/** Grava o registro e as reservas das suas chaves juntos: dois ao mesmo tempo com a mesma chave, só um entra. */
export async function reservarChavesEGravar({
  colecao,
  id,
  antes,
  depois,
  modo,
  aoGuardar,
  juntarAoLote,
}: GravacaoComChaves): Promise<void> {
  const { reservar, soltar } = chavesAReservar(colecao, antes, depois && paraComparar(antes, depois))
  const lote = novoLote(bancoDeDados)
  const agora = agoraEmISO()
  // Criar, e não trocar: se outra pessoa reservou a chave depois da conferência, a gravação inteira é recusada.
  for (const chave of reservar)
    if (await conferirLivre(colecao, chave, id))
      lote.criar(reservaDe(colecao, chave), registroDaReserva(colecao, chave.especie, id, agora))
  for (const chave of soltar) {
    const reserva = reservaDe(colecao, chave)
    const lida = await lerVersaoAnterior(colecaoDasReservas(colecao), reserva.id).catch(() => null)
    if (lida?.ref === id) lote.apagar(reserva)
  }

  juntarRegistro(lote, colecao, id, depois, modo)
  juntarAoLote?.(lote)
  if (modo === 'criar') lote.fazNascer(docDoAmbiente(colecao, id), aoGuardar)
  try {
    await lote.confirmar()
  } catch (erro) {
    const perdida = await chavePerdida(colecao, reservar, id)
    throw perdida ? Object.assign(perdida, { cause: erro }) : erro
  }
}

/** A chave que outra pessoa levou enquanto esta gravação ia para o servidor. */
export async function chavePerdida(colecao: string, reservar: Chave[], id: string): Promise<ChaveDuplicada | null> {
  for (const chave of reservar) {
    const dono = await donoDaReserva(colecao, reservaDe(colecao, chave).id, chave).catch(() => null)
    if (dono && dono !== 'orfa' && dono.id !== id) return new ChaveDuplicada(colecao, chave.especie, dono)
  }
  return null
}
