import { ehRegistro } from '@/data/base/linhas'
import { inteiro, inteiroPositivo } from '@/data/texto/numeros'
import { ehRegime } from '../precos/parametros'
import type { Armamento, ItemDaProposta, RegimeDaProposta } from '../precos/tipos'
import { itemDoTurno, type OpcaoDeEscala } from './compararEscalas'
import type { PostoAComparar } from './encaixeDaEscala'

/** O parâmetro com que a tela de propostas se abre. */
export const PARAMETRO_DO_COMPARADOR = 'doComparador'

/** As pessoas da escala, inteiras e repartidas pelos turnos. */
export function itensParaAProposta(opcao: OpcaoDeEscala, posto: PostoAComparar): ItemDaProposta[] {
  const { cabe, turnos, titulares, tipo } = opcao
  if (!cabe || !turnos.length) return []
  const pessoas = Math.max(1, Math.ceil(opcao.pessoas - 1e-9))
  const partes = turnos.map(turno => Math.floor((pessoas * turno.titulares) / titulares))
  let sobram = pessoas - partes.reduce((soma, parte) => soma + parte, 0)
  for (let i = 0; sobram > 0; i = (i + 1) % partes.length, sobram--) partes[i]!++
  return turnos.flatMap((turno, i) => {
    const quantidade = partes[i]!
    if (!quantidade) return []
    const horasExtrasMes = inteiro(turno.horasExtrasMes)
    return { ...itemDoTurno(tipo, posto, turno, quantidade), ...(horasExtrasMes > 0 && { horasExtrasMes }) }
  })
}

export interface EscalaParaAProposta {
  itens: ItemDaProposta[]
  empresaId?: string
  regime?: RegimeDaProposta
  /** O nome da escala comparada. */
  escala: string
}

/** `propostaId` é a que mandou comparar, e que recebe os postos; sem ela, começa-se outra. */
export const enderecoDaProposta = (escala: EscalaParaAProposta, propostaId?: string | null): string =>
  `/app/propostas?${new URLSearchParams({
    ...(propostaId && { proposta: propostaId }),
    [PARAMETRO_DO_COMPARADOR]: JSON.stringify(escala),
  })}`

const ARMAMENTOS: readonly unknown[] = ['desarmado', 'nao-letal', 'armado'] satisfies Armamento[]

/** Um endereço pode vir de qualquer lugar: só passa o que a comparação manda, e no tipo certo. */
function lerItem(item: unknown): ItemDaProposta[] {
  if (!ehRegistro(item) || typeof item.cargo !== 'string') return []
  const quantidade = Number(item.quantidade)
  if (!(Number.isFinite(quantidade) && quantidade > 0)) return []
  const texto = (valor: unknown) => (typeof valor === 'string' ? valor : undefined)
  const numero = (valor: unknown) => inteiroPositivo(valor) || undefined
  const lido: ItemDaProposta = {
    cargo: item.cargo,
    quantidade,
    modo: 'pessoas',
    jornada: texto(item.jornada) ?? '12x36',
    horaInicio: texto(item.horaInicio),
    horaFim: texto(item.horaFim),
    periculosidade: item.periculosidade === true || undefined,
    insalubridadePct: numero(item.insalubridadePct),
    armamento: ARMAMENTOS.includes(item.armamento) ? (item.armamento as Armamento) : undefined,
    vtDiaCentavos: numero(item.vtDiaCentavos),
    horasExtrasMes: numero(item.horasExtrasMes),
    coberturaNasPessoas: item.coberturaNasPessoas === true || undefined,
  }
  return [lido]
}

function lerJson(texto: string): unknown {
  try {
    return JSON.parse(texto)
  } catch {
    return null
  }
}

/** O que a tela de propostas recebeu; nula quando não há posto nenhum para levar. */
export function lerDoComparador(texto: string, empresas: readonly { id: string }[]): EscalaParaAProposta | null {
  const recebido = lerJson(texto)
  if (!ehRegistro(recebido) || !Array.isArray(recebido.itens)) return null
  const itens = recebido.itens.flatMap(lerItem)
  if (!itens.length) return null
  const empresaId = empresas.find(({ id }) => id === recebido.empresaId)?.id
  return {
    itens,
    escala: typeof recebido.escala === 'string' ? recebido.escala : itens[0]!.jornada,
    ...(empresaId && { empresaId }),
    ...(ehRegime(recebido.regime) && { regime: recebido.regime }),
  }
}
