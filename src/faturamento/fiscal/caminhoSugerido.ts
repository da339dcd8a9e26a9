/*
 * Turns a municipality's entry in the municipal base into a suggested issuing route, with
 * ready-made sentences for the screen. The lookup goes by IBGE code, and a municipality that is
 * not in the base yields null instead of a guess.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { BASE_MUNICIPAL, fonteDoPrazo, type MunicipioNaBase, municipioNaBase } from './baseMunicipal'

export interface CaminhoSugerido {
  ibge: string
  nome: string
  provedor: 'nacional' | 'focus'
  caminho: MunicipioNaBase['caminho']
  texto: string
  /**
   * Null when the base records no start date, in which case the sentence leaves the date out too.
   */
  desde: Dia | null
  prazoCancelamentoDias: number | null
  prazoTexto: string
  verificado: boolean
}

function textoDoCaminho({ nome, caminho, emite, sistemaProprio, emissorNacionalDesde }: MunicipioNaBase): string {
  const sistema = sistemaProprio ? `: ${sistemaProprio}` : ''
  // Anything other than the direct route returns here, so the start date and the coexistence note
  // appear in the direct sentence alone.
  if (caminho !== 'direto')
    return `${nome} NÃO emite pelo Emissor Nacional (sistema próprio${sistema}) — caminho sugerido: Intermediário (Focus). Pelo direto a Sefin recusaria a nota (E0039).`
  const desde = emissorNacionalDesde ? ` desde ${diaBr(emissorNacionalDesde)}` : ''
  const convive = emite === 'parcial' ? ` (o sistema próprio do município ainda convive${sistema})` : ''
  return `${nome} emite pelo Emissor Nacional${desde}${convive} — caminho sugerido: Direto pelo Emissor Nacional (grátis).`
}

export function caminhoSugerido(ibge: unknown, base = BASE_MUNICIPAL): CaminhoSugerido | null {
  const municipio = municipioNaBase(ibge, base)
  if (!municipio) return null
  // Using ?? keeps a deadline of 0 as a real value, shown as "0 dias"; null is what selects the
  // sentence about no municipal act being found. Rio de Janeiro, with no prazoCancelamentoDias in
  // the base, takes that null branch.
  const dias = municipio.prazoCancelamentoDias ?? null
  return {
    ibge: municipio.ibge,
    nome: municipio.nome,
    provedor: municipio.caminho === 'direto' ? 'nacional' : 'focus',
    caminho: municipio.caminho,
    texto: textoDoCaminho(municipio),
    desde: municipio.emissorNacionalDesde ?? null,
    prazoCancelamentoDias: dias,
    prazoTexto:
      dias === null
        ? 'Prazo de cancelamento: a pesquisa não achou ato do município — fora do prazo que o município cadastrou na Sefin, o pedido vai à análise fiscal.'
        : `Prazo para cancelar sem análise fiscal: ${dias} dias (${fonteDoPrazo(municipio)}).`,
    verificado: municipio.emissorVerificado,
  }
}
