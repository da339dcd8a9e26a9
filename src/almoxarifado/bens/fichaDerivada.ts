import type { Ativo, EstadoDoAtivo, EventoDoAtivo, LugarDoBem, TipoDePosse } from '../tipos'
import { eventosEfetivos } from './historico'
import { lugarAlmoxarifado } from './vocabulario'

export const CAMPOS_DA_HISTORIA = [
  ...(['estado', 'posseTipo', 'posseId', 'posseNome', 'postoBaseId', 'postoBaseNome', 'vistoEm', 'movidoEm'] as const),
  ...(['termoAssinado', 'condicao', 'custoManutencaoCentavos', 'preventivaEm', 'baixadoEm', 'baixaMotivo'] as const),
] satisfies (keyof Ativo)[]

export type FichaDerivada = Required<Pick<Ativo, (typeof CAMPOS_DA_HISTORIA)[number]>>

const ESTADO_NO_LUGAR: Readonly<Record<TipoDePosse, EstadoDoAtivo>> = {
  posto: 'em-uso',
  pessoa: 'em-uso',
  almoxarifado: 'disponivel',
  terceiro: 'manutencao',
}

const emNenhumLugar = { posseTipo: null, posseId: null, posseNome: '' }

const em = ({ tipo, id, nome }: LugarDoBem) => ({ posseTipo: tipo, posseId: id, posseNome: nome })

/** Quem leu a etiqueta de um bem dado por perdido achou-o, onde o registro já o tinha. */
const achado = ({ estado, posseTipo }: FichaDerivada, noConserto: boolean): Partial<FichaDerivada> =>
  estado === 'extraviado' ? { estado: noConserto ? 'manutencao' : ESTADO_NO_LUGAR[posseTipo ?? 'almoxarifado'] } : {}

const lugarDe = ({ posseTipo, posseId, posseNome }: FichaDerivada): LugarDoBem | null =>
  posseTipo && { tipo: posseTipo, id: posseId, nome: posseNome }

/** Quem o move, dá por perdido ou baixa só sabe do lugar em que o registro o tinha; sem se saber qual era, vale o que disse. */
export const estavaOndeSeDizia = (
  { posseTipo, posseId }: Pick<Ativo, 'posseTipo' | 'posseId'>,
  origem: LugarDoBem | null,
): boolean => !origem || (origem.tipo === posseTipo && (origem.id ?? null) === (posseId ?? null))

/** O posto é dono do que chega a ele; guardado no almoxarifado, o bem já não faz falta em posto nenhum. */
function postoBase(lugar: LugarDoBem): Partial<FichaDerivada> {
  if (lugar.tipo === 'posto') return { postoBaseId: lugar.id, postoBaseNome: lugar.nome }
  return lugar.tipo === 'almoxarifado' ? { postoBaseId: null, postoBaseNome: '' } : {}
}

const chegouA = (lugar: LugarDoBem): Partial<FichaDerivada> => ({
  ...em(lugar),
  ...postoBase(lugar),
  estado: ESTADO_NO_LUGAR[lugar.tipo],
  termoAssinado: false,
})

export const assinou = ({ assinaturaDataUrl, assinadoPeloRosto }: EventoDoAtivo): boolean =>
  !!assinaturaDataUrl || assinadoPeloRosto === true

function depoisDaBaixa(evento: EventoDoAtivo): Partial<FichaDerivada> {
  const { tipo, destino } = evento
  if (tipo === 'entrega' && destino) return { ...em(destino), termoAssinado: assinou(evento) }
  return tipo === 'devolucao' || tipo === 'transferencia' ? { ...emNenhumLugar, termoAssinado: false } : {}
}

/** Com quem o bem estava quando foi para a assistência. */
type AntesDoConserto = Pick<FichaDerivada, 'termoAssinado'> & { lugar: LugarDoBem | null }

function mudancas(ficha: FichaDerivada, evento: EventoDoAtivo, antes: AntesDoConserto | null): Partial<FichaDerivada> {
  const { tipo, quando, destino, motivo, valorCentavos = 0 } = evento
  const gasto = { custoManutencaoCentavos: ficha.custoManutencaoCentavos + valorCentavos }
  const movido = { movidoEm: quando, vistoEm: quando }
  switch (tipo) {
    case 'entrada':
      return { ...chegouA(destino ?? lugarAlmoxarifado), movidoEm: quando }
    case 'entrega':
      return { ...(destino && chegouA(destino)), ...movido, termoAssinado: assinou(evento) }
    case 'devolucao':
    case 'transferencia':
      return { ...(destino && chegouA(destino)), ...movido }
    case 'manutencao-envio':
      // O que vai a conserto continua a ser do posto, mesmo que espere no almoxarifado.
      return { ...em(destino ?? { tipo: 'terceiro', id: null, nome: '' }), ...movido, estado: 'manutencao' }
    case 'manutencao-retorno': {
      if (destino) return { ...chegouA(destino), ...movido, ...gasto }
      // Estornada a ida, a volta ainda conta o que custou, e o bem está onde estava.
      if (!antes && ficha.estado !== 'manutencao') return { ...movido, ...gasto }
      const { lugar, termoAssinado } = antes ?? { lugar: null, termoAssinado: false }
      return { ...chegouA(lugar ?? lugarAlmoxarifado), ...movido, ...gasto, termoAssinado }
    }
    case 'contagem':
      return { ...achado(ficha, !!antes), vistoEm: quando }
    case 'ocorrencia':
      if (motivo === 'extravio') return estavaOndeSeDizia(ficha, evento.origem) ? { estado: 'extraviado' } : {}
      return motivo === 'preventiva' ? { preventivaEm: quando, ...gasto } : {}
    case 'baixa': {
      // Quem deu a baixa não sabia que alguém já o tinha recebido.
      const comOutro = ficha.posseTipo === 'pessoa' && !estavaOndeSeDizia(ficha, evento.origem)
      const deu = { estado: 'baixado', baixadoEm: quando, baixaMotivo: motivo ?? '' } as const
      return comOutro ? deu : { ...emNenhumLugar, ...deu, termoAssinado: false }
    }
    case 'reativacao':
      return { ...chegouA(destino ?? lugarAlmoxarifado), movidoEm: quando, baixadoEm: null, baixaMotivo: '' }
    case 'estorno':
      return {}
  }
}

/**
 * A entrada vem sempre antes de tudo: o relógio de quem a registrou podia estar adiantado. Um bem de antes dos eventos
 * não a tem, e começa onde o primeiro deles o encontrou.
 */
function emOrdem(eventos: readonly EventoDoAtivo[]): { inicio: LugarDoBem | null; historia: EventoDoAtivo[] } {
  const efetivos = eventosEfetivos(eventos)
  const entradas = efetivos.filter(({ tipo }) => tipo === 'entrada')
  const resto = efetivos.filter(({ tipo }) => tipo !== 'entrada')
  return { inicio: entradas.length ? null : (resto[0]?.origem ?? null), historia: [...entradas, ...resto] }
}

const SEM_HISTORIA: FichaDerivada = {
  ...emNenhumLugar,
  estado: 'disponivel',
  postoBaseId: null,
  postoBaseNome: '',
  vistoEm: null,
  movidoEm: null,
  termoAssinado: false,
  condicao: 'bom',
  custoManutencaoCentavos: 0,
  preventivaEm: null,
  baixadoEm: null,
  baixaMotivo: '',
}

interface Contada {
  ficha: FichaDerivada
  antes: AntesDoConserto | null
}

function contar(historia: readonly EventoDoAtivo[], inicio: FichaDerivada): Contada {
  let antes: AntesDoConserto | null = null
  let ficha = inicio
  for (const evento of historia) {
    // O que se registrou sem sinal, depois da baixa, não traz o bem de volta: só diz com quem ficou.
    if (ficha.estado === 'baixado' && evento.tipo !== 'reativacao') {
      ficha = { ...ficha, ...depoisDaBaixa(evento) }
      continue
    }
    if (evento.tipo === 'manutencao-envio' && ficha.estado !== 'manutencao')
      antes = { lugar: lugarDe(ficha), termoAssinado: ficha.termoAssinado }
    ficha = { ...ficha, ...mudancas(ficha, evento, antes) }
    // Levado a outro lugar com a ordem ainda aberta, não volta de onde saiu quando ela se conclui.
    if (ficha.estado !== 'manutencao' && ficha.estado !== 'extraviado') antes = null
    if (evento.condicaoDepois) ficha = { ...ficha, condicao: evento.condicaoDepois }
  }
  return { ficha, antes }
}

function contarHistoria(eventos: readonly EventoDoAtivo[]): Contada {
  const { inicio, historia } = emOrdem(eventos)
  return contar(historia, inicio ? { ...SEM_HISTORIA, ...chegouA(inicio) } : SEM_HISTORIA)
}

/** Em que estado o bem está, com quem e desde quando, contado do começo: estornar é só não contar. */
export const fichaDerivada = (eventos: readonly EventoDoAtivo[]): FichaDerivada => contarHistoria(eventos).ficha

/** Para onde o conserto o devolve, se ninguém disser outro lugar; nulo quando não está em conserto, ou não se sabe. */
export const deOndeSaiuParaConserto = (eventos: readonly EventoDoAtivo[]): LugarDoBem | null =>
  contarHistoria(eventos).antes?.lugar ?? null

/** A sala ou o armário era do lugar de que ele saiu. */
export const semOLugarDeAntes = (
  { posseTipo, posseId = null }: Ativo,
  ficha: FichaDerivada,
): Pick<Ativo, 'localDetalhado'> =>
  posseTipo && (posseTipo !== ficha.posseTipo || posseId !== ficha.posseId) ? { localDetalhado: '' } : {}

/**
 * O bem com o que se registrou depois da última vez que o servidor o contou: sem sinal, quem acaba de o entregar tem de o poder
 * receber de volta.
 */
export function comOQueFaltaContar(ativo: Ativo, eventos: readonly EventoDoAtivo[]): Ativo {
  const { movidoEm, vistoEm, baixadoEm, custoManutencaoCentavos } = ativo
  const contadoAte = [movidoEm, vistoEm, baixadoEm].reduce<string>(
    (ultimo, em) => (em && em > ultimo ? em : ultimo),
    '',
  )
  const novos = eventosEfetivos(eventos).filter(({ tipo, quando }) => tipo !== 'entrada' && quando > contadoAte)
  if (!novos.length) return ativo
  const { ficha } = contar(novos, { ...SEM_HISTORIA, ...ativo })
  return { ...ativo, ...ficha, ...semOLugarDeAntes(ativo, ficha), custoManutencaoCentavos }
}
