import { bancoDeDados, horaDoServidor, type Lote, novoLote } from '@nuvem/cliente/banco'
import { docDoAmbiente } from '../leituras/referencias'
import { contarNaGravacao } from '../trilha/registrar'
import type { ModoDoItem } from './contador'
import { CONTA, semIndefinidos } from './dados'

export const AUSENCIAS = 'ocorrencias'
export const DETALHES_DAS_AUSENCIAS = 'ocorrencias_detalhe'

/** O que diz por que a pessoa faltou: só quem pode ler motivos de ausência recebe. */
const DO_DETALHE: ReadonlySet<string> = new Set([
  'motivo',
  'observacao',
  'comprovanteUrl',
  'anexos',
  'mesmaDoenca',
  'acidenteTransito',
  'catEmitidaEm',
  'recusaMotivo',
])
/** O detalhe se lê com os mesmos filtros do fato: sem cópia deles, o motivo sumiria das telas. */
const DOS_DOIS: ReadonlySet<string> = new Set(['funcionarioId', 'data', 'status', 'grupoId', 'postoId'])

const campoDe = (caminho: string) => caminho.split('.')[0]!

function escolher(dados: object, cabe: (campo: string) => boolean): Record<string, unknown> {
  return Object.fromEntries(Object.entries(dados).filter(([campo]) => cabe(campoDe(campo))))
}

/** Uma ausência são dois documentos com o mesmo id: o fato, que a operação vê, e o motivo. */
export function separarAusencia(dados: object): {
  fato: Record<string, unknown>
  detalhe: Record<string, unknown> | null
} {
  const limpos = semIndefinidos(dados)
  const detalhe = escolher(limpos, campo => DO_DETALHE.has(campo) || DOS_DOIS.has(campo))
  return {
    fato: escolher(limpos, campo => !DO_DETALHE.has(campo)),
    detalhe: Object.keys(detalhe).length ? detalhe : null,
  }
}

function juntarAoLote(lote: Lote, modo: ModoDoItem, id: string, { fato, detalhe }: ReturnType<typeof separarAusencia>) {
  const ref = docDoAmbiente(AUSENCIAS, id)
  const comHora = { ...fato, atualizadoEm: horaDoServidor() }
  if (modo === 'criar') lote.gravar(ref, { ...comHora, criadoEm: horaDoServidor() }, CONTA)
  else if (modo === 'mesclar') lote.gravar(ref, comHora, { merge: true, ...CONTA })
  else if (Object.keys(fato).length) lote.atualizar(ref, comHora, CONTA)
  if (detalhe) lote.gravar(docDoAmbiente(DETALHES_DAS_AUSENCIAS, id), detalhe, { merge: true, ...CONTA })
}

export async function gravarAusencia(modo: ModoDoItem, id: string, dados: object): Promise<void> {
  const lote = novoLote(bancoDeDados)
  juntarAoLote(lote, modo, id, separarAusencia(dados))
  await lote.confirmar()
}

const MAXIMO_DE_DIAS = 240

/** Uma mudança em todos os dias de um mesmo atestado, com uma entrada só na trilha: a do primeiro, como a tela o mostrava. */
export async function mudarDiasDeAusencia(dias: readonly { id: string }[], dados: object): Promise<void> {
  const [primeiro] = dias
  if (!primeiro) return
  if (dias.length > MAXIMO_DE_DIAS) throw new Error('São dias demais para mudar de uma vez — fale com o suporte.')
  const partes = separarAusencia(dados)
  const lote = novoLote(bancoDeDados)
  for (const { id } of dias) juntarAoLote(lote, 'atualizar', id, partes)
  contarNaGravacao(lote, {
    acao: 'alteracao',
    colecao: AUSENCIAS,
    docId: primeiro.id,
    antes: primeiro,
    depois: { ...dados, diasDoAtestado: dias.length },
  })
  await lote.confirmar()
}

/** As ausências com o motivo de cada uma; sem os detalhes, só os fatos. */
export function juntarAusenciaEDetalhe<F extends { id: string }, D extends { id: string }>(
  fatos: readonly F[],
  detalhes: readonly D[] | null | undefined,
): (F & Partial<D>)[] {
  const porId = new Map(detalhes?.map(detalhe => [detalhe.id, detalhe]))
  return fatos.map(fato => ({ ...porId.get(fato.id), ...fato }) as F & Partial<D>)
}
