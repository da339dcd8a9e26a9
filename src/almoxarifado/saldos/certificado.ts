/*
 * Judges the CA of protective equipment by its expiry date and words the warnings for a stock
 * document. situacaoDoCa gives the state for a day, and avisosDeCa applies it to the items of an
 * entry or an exit. The result is text alone, and an empty list means there is nothing to say.
 */
import { type Dia, diasEntre, ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import type { DadosDoEpi, DocumentoDoAlmoxarifado, ItemDoAlmoxarifado, LinhaDoDocumento } from '../tiposDoMaterial'

export const CONSULTA_OFICIAL_DO_CA = 'http://caepi.mte.gov.br/internet/ConsultaCAInternet.aspx'
const DIAS_DE_AVISO = 30

export interface EstadoDoCa {
  situacao: 'sem_ca' | 'vencido' | 'vencendo' | 'valido'
  /** Até a validade; negativo depois dela, e nulo sem validade. */
  dias: number | null
}

/** Sem a data da validade, o CA conta como válido: `avisosDeCa` é que pede a consulta. */
export function situacaoDoCa(epi: DadosDoEpi | null | undefined, hoje: Dia): EstadoDoCa {
  if (!epi?.ca) return { situacao: 'sem_ca', dias: null }
  const dias = diasEntre(hoje, epi.caValidade)
  // The null test must come first: null compares as zero, so a missing date would otherwise pass
  // for "vencendo". With a date, 31 days is valid, 30 down to 0 is expiring and -1 is expired.
  if (dias === null || dias > DIAS_DE_AVISO) return { situacao: 'valido', dias }
  return { situacao: dias < 0 ? 'vencido' : 'vencendo', dias }
}

interface ParaOsAvisos {
  itens: ReadonlyMap<string, Pick<ItemDoAlmoxarifado, 'nome' | 'categoria' | 'epi'>>
  hoje: Dia
}

/** O que avisar de cada EPI do documento; nenhum aviso impede a entrega. */
export function avisosDeCa(
  { tipo, linhas }: Pick<DocumentoDoAlmoxarifado, 'tipo'> & { linhas: readonly Pick<LinhaDoDocumento, 'itemId'>[] },
  { itens, hoje }: ParaOsAvisos,
): string[] {
  if (tipo !== 'saida' && tipo !== 'entrada') return []
  // An item repeated in the document, say in two sizes, is warned about once.
  return [...new Set(linhas.map(({ itemId }) => itemId))].flatMap(itemId => {
    const item = itens.get(itemId)
    if (item?.categoria !== 'epi') return []
    const { nome, epi } = item
    const inicio = `${nome || 'EPI'}: `
    const { situacao } = situacaoDoCa(epi, hoje)
    if (situacao === 'sem_ca') return `${inicio}EPI sem número de CA no cadastro — cadastre o CA (NR-6, 6.9.1).`
    const ca = `${inicio}o CA ${epi?.ca}`
    if (situacao === 'vencido') {
      const venceu = `${ca} venceu em ${diaBr(epi?.caValidade)}`
      return tipo === 'saida'
        ? `${venceu}. Pode entregar o que foi comprado dentro da validade do CA, respeitando a validade do próprio equipamento (NR-6, 6.9.2.1.1) — confira o lote e atualize a consulta do CA.`
        : `${venceu} — confira com o fornecedor se o lote foi fabricado dentro da validade do CA.`
    }
    // With a date on file, a valid or soon-to-expire CA gives no message; what remains below is a
    // CA without a usable date.
    if (ehDiaIso(epi?.caValidade)) return []
    return `${ca} está sem a data de validade da consulta oficial — confira em ${CONSULTA_OFICIAL_DO_CA}.`
  })
}
