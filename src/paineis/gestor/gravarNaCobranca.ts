/*
 * Writes what the person charged may change on a charge: read, answered or dismissed. The three
 * actions pass through one function, which checks the field names before it touches the database.
 */
import { atualizarDocumento, horaDoServidor } from '@nuvem/cliente/banco'
import { docDoAmbiente } from '@/data/leituras/referencias'
import type { RetornoDaCobranca } from './cobranca'
import { CAMPOS_DO_DESTINATARIO } from './quemGrava'

/** Nada disto entra na trilha: é só a pessoa dizendo o que achou da cobrança. */
export async function gravarNaCobranca(id: string, campos: Readonly<Record<string, unknown>>): Promise<void> {
  // A single field outside the list rejects the whole write, so nothing is stored by halves. A new
  // action needs its fields in CAMPOS_DO_DESTINATARIO first.
  const deFora = Object.keys(campos).filter(campo => !CAMPOS_DO_DESTINATARIO.includes(campo))
  if (deFora.length) throw new Error(`campo fora da lista da cobrança: ${deFora.join(', ')}`)
  await atualizarDocumento(docDoAmbiente('gestor_cobrancas', id), campos)
}

export const marcarCobrancaLida = (id: string): Promise<void> => gravarNaCobranca(id, { lidoEm: horaDoServidor() })

export const registrarRetorno = (id: string, retorno: RetornoDaCobranca): Promise<void> =>
  gravarNaCobranca(id, { retorno, retornoEm: horaDoServidor(), lidoEm: horaDoServidor() })

export const dispensarCobranca = (id: string): Promise<void> =>
  gravarNaCobranca(id, { situacao: 'dispensada', dispensadaEm: horaDoServidor(), lidoEm: horaDoServidor() })
