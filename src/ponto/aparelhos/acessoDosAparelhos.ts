/*
 * Declares who may read and write the records about the clocks' health, and two settings documents
 * related to them. Reading rules come from the shared helpers leituraDe and leColecao, and each
 * entry then adds its own write rule. Of the three collections, only the failure counts accept a
 * write through this table, and only when saoFalhasDoProprio approves the whole document.
 */
import type { MudancaDeDocumento, TabelaDeAcesso } from '@nuvem/comum/acesso'
import { ehMapa } from '@nuvem/comum/valores'
import { type Ator, leituraDe } from '@/sessao/permissoes/ator'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { leColecao } from '@/sessao/permissoes/dados'
import { cuidaDosRelogios } from '@/shell/aparelho/central'
import { DOCUMENTO_DAS_APARENCIAS } from '../aparencia/aparencia'
import { ehEtapa, idDasFalhas, indiceDaHora, MAIOR_CONTAGEM } from './telemetria/falhas'

/**
 * Measured on the JSON text of the whole document, in characters and not in bytes.
 */
const MAIOR_REGISTRO_DE_FALHAS = 3_000
/** Um tablet com a data errada ainda conta as falhas dele; um que invente horas não enche o banco. */
const HORAS_DE_FOLGA = 31 * 24

/**
 * Accepts a failure record only from the device it speaks of. When there is no resulting document,
 * depois falls back to an empty object, dispositivoId is undefined and the answer is false, so a
 * device cannot delete its counts either.
 */
function saoFalhasDoProprio({ role, perfil }: Ator, { id, depois }: MudancaDeDocumento): boolean {
  const { dispositivoId, horaIndice, contagem } = depois ?? {}
  // Whole numbers from 0 to MAIOR_CONTAGEM. Number.isInteger does not convert, so the text "3" is
  // refused just like 2.5 or -1.
  const contadas = (vezes: unknown) => Number.isInteger(vezes) && Number(vezes) >= 0 && Number(vezes) <= MAIOR_CONTAGEM
  // The order matters: the typeof test comes before the comparison with the profile, since two
  // missing ids would otherwise be equal, and the integer test comes before the arithmetic. The
  // hour may be off by 31 × 24 = 744 either way, so a clock ten days wrong (240) passes and one
  // forty days wrong (960) does not. Requiring the id that idDasFalhas builds leaves one document
  // per device and hour. An empty contagem passes, because every holds on an empty list.
  return (
    role === 'Dispositivo' &&
    typeof dispositivoId === 'string' &&
    dispositivoId === perfil?.dispositivoId &&
    Number.isInteger(horaIndice) &&
    Math.abs(Number(horaIndice) - indiceDaHora(Date.now())) <= HORAS_DE_FOLGA &&
    id === idDasFalhas(dispositivoId, Number(horaIndice)) &&
    ehMapa(contagem) &&
    Object.entries(contagem).every(([etapa, vezes]) => ehEtapa(etapa) && contadas(vezes)) &&
    JSON.stringify(depois).length <= MAIOR_REGISTRO_DE_FALHAS
  )
}

/**
 * The spread comes first in each entry, so the keys written after it win over anything of the same
 * name from leituraDe. Health and episodes refuse every write made under these rules, and health
 * also lists horasComBatida among its hidden fields.
 */
export const acessoDosAparelhos: TabelaDeAcesso<Ator> = {
  relogios_falhas: {
    ...leituraDe('relogios_falhas'),
    escreve: saoFalhasDoProprio,
    indices: [['dispositivoId', 'horaIndice']],
  },
  relogios_saude: { ...leituraDe('relogios_saude'), ocultos: () => ['horasComBatida'], escreve: () => false },
  relogios_episodios: { ...leituraDe('relogios_episodios'), escreve: () => false, indices: [['abertoEmMs']] },
}

export const configDosAparelhos: RegrasDeConfig = {
  // Os nomes dos botões valem no tablet, no celular e em toda lista de batidas.
  [DOCUMENTO_DAS_APARENCIAS]: { le: quem => leColecao('config', quem), escreve: cuidaDosRelogios },
  bateria: { le: quem => leColecao('config', quem) },
}
