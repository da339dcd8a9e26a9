/*
 * Reads the payslip settings and offers the functions that save them. The hook joins two
 * configuration documents, the current one and an older one that may still hold a default model,
 * into a single reading state. The save functions live outside the hook, so their identity does
 * not change between renders.
 */
import { gravarEdicao } from '@/data/gravacao/edicao'
import { setItem } from '@/data/gravacao/itens'
import { juntarLeituras } from '@/data/leituras/estado'
import { useDoc } from '@/data/leituras/ganchos'
import { LIMITE_DE_MODELOS } from '../contracheque'
import type { TipoDeDocumentoDePagamento } from '../documento'
import type { ConfigDeContracheques } from './configDeContracheques'
import { type ModeloDaEmpresa, normalizarEstilo } from './modelosDaEmpresa'

const gravar = (campos: ConfigDeContracheques) => setItem('config', 'contracheques', campos)

/** `guardados` são os modelos de que a lista nova partiu. */
async function salvarModelos(
  modelos: readonly ModeloDaEmpresa[],
  guardados: readonly ModeloDaEmpresa[],
): Promise<void> {
  // Checked before anything is written, so a list over the limit leaves the stored one untouched.
  if (modelos.length > LIMITE_DE_MODELOS)
    throw new Error(`Cabem até ${LIMITE_DE_MODELOS} modelos da empresa — apague um antes de criar outro.`)
  // Styles are completed here, so what is stored has every field with a valid value.
  const novos = modelos.map(modelo => ({ ...modelo, estilo: normalizarEstilo(modelo.estilo) }))
  await gravarEdicao('config', 'contracheques', { modelos: guardados }, { modelos: novos }, { criar: true })
}

/**
 * For companies a and b, type ferias and model classico, it sends a and b each with ferias set to
 * classico. A null model is sent as null, not left out.
 */
const salvarPadrao = (empresaIds: readonly string[], tipo: TipoDeDocumentoDePagamento, modelo: string | null) =>
  gravar({ padroes: Object.fromEntries(empresaIds.map(id => [id, { [tipo]: modelo }])) })

const salvarModeloDeFora = (modeloDeFora: string) => gravar({ modeloDeFora })

/**
 * One shared object, so cfg keeps the same reference between renders while there is no data.
 */
const SEM_AJUSTES: ConfigDeContracheques = {}

export function useConfigDeContracheques() {
  const config = useDoc<ConfigDeContracheques & { id: string }>('config', 'contracheques')
  const dp = useDoc<{ id: string; contrachequePadrao?: unknown }>('config', 'dp')
  // Typed unknown because the old field may hold anything; only a non-empty text is passed on.
  const antigo = dp.data?.contrachequePadrao
  return {
    cfg: config.data ?? SEM_AJUSTES,
    padraoAntigo: typeof antigo === 'string' && antigo ? antigo : null,
    ...juntarLeituras(config, dp),
    salvarModelos,
    salvarPadrao,
    salvarModeloDeFora,
  }
}

export type AjustesDaCentral = ReturnType<typeof useConfigDeContracheques>
