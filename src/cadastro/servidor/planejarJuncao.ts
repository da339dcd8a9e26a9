import type { Dados } from '@nuvem/comum/valores'
import type { Banco } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { carimboDoServidor } from '@/afastamentos/rescisao/servidor/escalaERelogio'
import type { Dia } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import {
  COLECAO_PAPEIS_RESPONDIDOS,
  idDoPapelRespondido,
  type PapelRespondido,
  papelParaGuardar,
} from '@/data/papel/papeisRespondidos'
import { esteveNoPosto } from '@/escalas/extras/servidor/acertarExtra'
import { cabemNumaSemana } from '@/escalas/jornada/semanaEmVariosPostos'
import type { Lotacao, Turno } from '@/escalas/tipos'
import { consta } from '@/escalas/valendo/turnosValendo'
import type { EventoEsocial } from '@/esocial/tipos'
import type { LancamentoDaPrevia } from '@/folha/lancamentos/tipos'
import type { Ator } from '@/sessao/permissoes/ator'
import { aindaSeDescarta } from '../esocial/situacoes'
import { ehFreelancer } from '../vinculo'
import { type Citacao, trocarId, trocarNasChaves } from './rastro'
import { fimDoQueRepetia } from './readmitir'
import { type Desfecho, desfechoDe } from './registroDasDuasFichas'

export interface Troca {
  citacao: Citacao
  /** Nulo para o que sai com a ficha. */
  destino: string | null
  /** Toma o lugar do que lá estava. */
  porCima?: boolean
  dados: Dados
  /** O que só o registro que sai sabia, para o da ficha que fica. */
  completa?: { caminho: string; dados: Dados }
}

export interface Plano {
  trocas: Troca[]
  /** Os registros que as duas têm, e de que nenhum pode sair. */
  batem: Citacao[]
  /** Os dias que as duas têm a pagar, e que já se mandaram pagar na que sai. */
  diasPagos: Dia[]
  /** As faltas que se lançaram numa das fichas a quem lá estava com a outra. */
  faltasFalsas: string[]
}

const ehDiaria = ({ tipoJornada }: Lotacao): boolean => ehFreelancer({ tipoJornada })

/** O mesmo lugar escrito nas duas fichas, ou dois empregos: uma pessoa não deve as duas jornadas. */
const repete = (uma: Lotacao, outra: Lotacao): boolean =>
  (uma.postoId || '') === (outra.postoId || '') ||
  (!ehDiaria(uma) && !ehDiaria(outra) && !cabemNumaSemana([uma, outra]))

/**
 * A pessoa fica com um rosto ativo e uma lotação em cada lugar: os da ficha que sai só continuam onde a outra não tem. O segundo posto,
 * ou as diárias de sábado, são dela na mesma.
 */
const ENCERRAR: Readonly<
  Record<
    string,
    { ativo: (r: Dados) => boolean; repete?: (dela: Dados, daqui: Dados) => boolean; como: (quem: Ator) => Dados }
  >
> = {
  escalas: {
    ativo: r => (r.status ?? 'Ativo') === 'Ativo',
    repete: (dela, daqui) => repete(dela as unknown as Lotacao, daqui as unknown as Lotacao),
    // Sem o carimbo não se sabe até que dia ela trabalhou ali, e os meses de antes ficariam sem o posto.
    como: quem => ({
      status: 'Inativo',
      alteracaoDaEscala: { ...carimboDoServidor(quem, { motivo: 'ficha juntada a outra' }) },
    }),
  },
  biometria: { ativo: r => r.ativo === true, como: () => ({ ativo: false }) },
}

async function ativosDe({ ator, banco }: Contexto, colecao: string, pessoaId: string): Promise<Dados[]> {
  const dela = await banco.buscar<Dados>(`orgs/${ator.orgId}/${colecao}`, {
    filtros: [['funcionarioId', '==', pessoaId]],
  })
  return dela.filter(ENCERRAR[colecao]!.ativo)
}

/** O registro como fica em nome da outra ficha. */
export function comOutraFicha(colecao: string, antes: Dados, sairId: string, manterId: string): Dados {
  const dados = { ...(trocarId(antes, sairId, manterId, trocarNasChaves) as Dados) }
  // O hash de uma batida numerada foi feito com o id que sai, e está no comprovante da pessoa.
  if (colecao === 'pontos' && antes.hash) dados.funcionarioIdOriginal = antes.funcionarioIdOriginal ?? sairId
  // A resposta não chegou agora: sem isto, pedia-se que se conferisse se a pessoa veio.
  if (colecao === 'turnos' && antes.funcionarioId === sairId) dados.confirmadoTarde = antes.confirmadoTarde ?? false
  return dados
}

/** O papel que a ficha que sai tinha no lugar do da outra. Já guardado, com a resposta, não se guarda por cima. */
async function papelGuardado(banco: Banco, raiz: string, colecao: string, idNaOutra: string, papel: Dados) {
  const destino = `${raiz}/${COLECAO_PAPEIS_RESPONDIDOS}/${idDoPapelRespondido(idNaOutra, papel.hash)}`
  const dados = papelParaGuardar(colecao as PapelRespondido['colecao'], idNaOutra, papel)
  const guardado = await banco.ler<PapelRespondido>(destino)
  const jaEsta = !!guardado && (!!guardado.ciencia || !papel.ciencia)
  return { destino: jaEsta ? null : destino, porCima: true, dados }
}

/** Onde a central lançou uma falta, também as batidas dizem com qual das fichas a pessoa lá estava. */
async function turnoDasDuas(banco: Banco, raiz: string, chega: Dados, esta: Dados) {
  const dosDois = [chega, esta] as unknown as [Turno, Turno]
  const comFalta = dosDois.some(({ faltaId }) => faltaId)
  const [dela, daqui] = (await Promise.all(
    dosDois.map(async turno => ({
      ...turno,
      veioAfinal: !!turno.veioAfinal || (comFalta && (await esteveNoPosto(turno, banco, raiz))),
    })),
  )) as [Turno, Turno]
  const desfecho = desfechoDe('turnos', { ...dela } as unknown as Dados, { ...daqui } as unknown as Dados)
  const [fica, cai] = desfecho.vale === 'o-que-chega' ? [dela, daqui] : [daqui, dela]
  return { desfecho, faltaFalsa: cai.faltaId && consta(fica) ? cai.faltaId : null }
}

/** O da ficha que sai, quando o da que fica só começou depois. */
export interface ContratoQueAcabou {
  saida: Dia
  admissaoSeguinte: Dia
}

/** O que é da ficha que fica, e não pode passar a ser das duas. */
export interface ContratoQueFica {
  acabou: ContratoQueAcabou | null
  matricula: string | undefined
}

/** O rascunho do contrato que só existia por a pessoa ter duas fichas: aprovado, o governo tinha-a admitida duas vezes. */
function ehDoContratoRepetido(dados: Dados, { acabou, matricula }: ContratoQueFica): boolean {
  const evento = dados as unknown as EventoEsocial
  const doEvento = evento.referencia?.matricula
  return !acabou && !!matricula && !!doEvento && doEvento !== matricula && aindaSeDescarta(evento) && !evento.emDuvida
}

function semRepetirNoSeguinte(lancamento: Dados, { saida, admissaoSeguinte }: ContratoQueAcabou, ator: Ator) {
  const quem = { agora: agoraEmISO(), ator }
  const fim = fimDoQueRepetia(lancamento as unknown as LancamentoDaPrevia, saida, admissaoSeguinte, quem)
  return fim && { ...fim, motivoEncerramento: 'Ficha juntada à de um contrato mais novo' }
}

export async function planejarJuncao(
  contexto: Contexto,
  citacoes: readonly Citacao[],
  sairId: string,
  manterId: string,
  contrato: ContratoQueFica,
): Promise<Plano> {
  const { acabou: contratoQueAcabou } = contrato
  const { ator, banco } = contexto
  const raiz = `orgs/${ator.orgId}`
  const ativos = new Map<string, Dados[]>()
  for (const colecao of Object.keys(ENCERRAR)) ativos.set(colecao, await ativosDe(contexto, colecao, manterId))
  function encerra(colecao: string, dados: Dados): boolean {
    const { ativo, repete = () => true } = ENCERRAR[colecao] ?? {}
    return !!ativo?.(dados) && ativos.get(colecao)!.some(daqui => repete(dados, daqui))
  }
  const plano: Plano = { trocas: [], batem: [], diasPagos: [], faltasFalsas: [] }

  async function decidir(colecao: string, antes: Dados, dados: Dados, daQueFica: Dados): Promise<Desfecho> {
    if (colecao !== 'turnos') return desfechoDe(colecao, dados, daQueFica)
    // As batidas ainda são da ficha que sai.
    const { desfecho, faltaFalsa } = await turnoDasDuas(banco, raiz, antes, daQueFica)
    if (faltaFalsa) plano.faltasFalsas.push(faltaFalsa)
    return desfecho
  }

  for (const citacao of citacoes) {
    const { colecao, caminho, noId, registro } = citacao
    const { id, ...antes } = registro
    const dados = comOutraFicha(colecao, antes, sairId, manterId)
    if (encerra(colecao, dados)) Object.assign(dados, ENCERRAR[colecao]!.como(ator))
    if (colecao === 'lancamentos_previa' && contratoQueAcabou)
      Object.assign(dados, semRepetirNoSeguinte(dados, contratoQueAcabou, ator))
    if (colecao === 'esocial_eventos' && ehDoContratoRepetido(dados, contrato))
      Object.assign(dados, { situacao: 'cancelado', motivo: 'Ficha juntada a outra' })
    // No contrato novo a pessoa recebe outro.
    if (colecao === 'crachas_emitidos' && contratoQueAcabou) dados.contratoAcabouEm = contratoQueAcabou.saida
    const idNaOutra = noId ? id.replace(sairId, manterId) : id
    const destino = `${caminho.slice(0, -id.length)}${idNaOutra}`
    const daQueFica = noId ? await banco.ler<Dados>(destino) : null
    if (!daQueFica) {
      plano.trocas.push({ citacao, destino, dados })
      continue
    }
    const desfecho = await decidir(colecao, antes, dados, daQueFica)
    if (desfecho.vale === 'os-dois') {
      if (desfecho.diariaPaga) plano.diasPagos.push(String(dados.data))
      else plano.batem.push(citacao)
    } else if (desfecho.vale === 'o-que-chega') plano.trocas.push({ citacao, destino, porCima: true, dados })
    else if (desfecho.guarda)
      plano.trocas.push({ citacao, ...(await papelGuardado(banco, raiz, colecao, idNaOutra, dados)) })
    else {
      const completa = desfecho.completa && { caminho: destino, dados: desfecho.completa }
      plano.trocas.push({ citacao, destino: null, dados, ...(completa && { completa }) })
    }
  }
  return plano
}
