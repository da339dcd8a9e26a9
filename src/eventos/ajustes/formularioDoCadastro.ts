/*
 * Turns the events configuration into the registration form and the form back into what is stored.
 * Opening fills gaps with defaults, and saving cleans the lists and blanks out texts that match
 * the factory ones. The error check and the saving step share the same cleaning helpers, so a list
 * that counts as empty in one counts as empty in the other.
 */
import { type ChaveDoTexto, funcoesDosEventos, TEXTOS_DOS_LINKS, textosDosEventos } from '../noite/textosDosLinks'
import type { CampoDeCadastro, EventosConfig } from '../tipos'

export interface FormularioDoCadastro {
  funcoes: string[]
  textos: Record<ChaveDoTexto, string>
  camposCadastro: CampoDeCadastro[]
  camposObrigatorios: string[]
  pedeDadosDoRecibo: boolean
}

type Config = EventosConfig & Record<string, unknown>

export const formularioDoCadastro = (cfg: EventosConfig): FormularioDoCadastro => ({
  funcoes: funcoesDosEventos(cfg),
  textos: textosDosEventos(cfg as Config),
  camposCadastro: cfg.camposCadastro ?? [],
  camposObrigatorios: cfg.camposObrigatorios ?? [],
  pedeDadosDoRecibo: cfg.pedeDadosDoRecibo === true,
})

/**
 * Trimming comes before the Set, so " Copa", "Copa" and "" become a single "Copa". The order of
 * first appearance is kept.
 */
const cargosEscritos = (funcoes: readonly string[]) => [...new Set(funcoes.map(f => f.trim()).filter(Boolean))]

const opcoesEscritas = (opcoes: readonly string[] = []) => [...new Set(opcoes.map(o => o.trim()).filter(Boolean))]

/**
 * A choice question needs at least one written option, unless it is switched off or has a blank
 * label; blank labels are dropped on saving anyway.
 */
const errosDasOpcoes = (campos: readonly CampoDeCadastro[]) =>
  Object.fromEntries(
    campos.map(({ id, rotulo, tipo, ativo, opcoes }) => [
      `opcoes:${id}`,
      (tipo === 'escolha' || tipo === 'multipla') &&
        ativo !== false &&
        !!rotulo.trim() &&
        !opcoesEscritas(opcoes).length &&
        `Escreva as opções de "${rotulo.trim()}" — sem elas ninguém consegue responder.`,
    ]),
  )

/**
 * Keys are present even when nothing is wrong, with false as the value, so callers must test the
 * values and not count the keys.
 */
export const errosDoCadastro = ({ funcoes, camposCadastro }: FormularioDoCadastro): Record<string, string | false> => ({
  funcoes: !cargosEscritos(funcoes).length && 'Deixe ao menos um cargo — sem cargo ninguém consegue se cadastrar.',
  ...errosDasOpcoes(camposCadastro),
})

/**
 * Rebuilds the field key by key, so a new property of CampoDeCadastro is lost on saving until it
 * is added here. Absent ativo means true, absent obrigatorio means false, and empty optional parts
 * are left out.
 */
const campoParaGravar = ({ id, rotulo, tipo, obrigatorio, ativo, ajuda, opcoes, soParaFuncoes }: CampoDeCadastro) => ({
  id,
  rotulo: rotulo.trim(),
  tipo,
  obrigatorio: obrigatorio === true,
  ativo: ativo !== false,
  ...(ajuda?.trim() && { ajuda: ajuda.trim() }),
  ...(opcoesEscritas(opcoes).length && { opcoes: opcoesEscritas(opcoes) }),
  ...(soParaFuncoes?.length && { soParaFuncoes }),
})

/** Um texto igual ao de fábrica se guarda vazio: acompanha o sistema quando ele mudar. */
const textosParaGravar = (textos: FormularioDoCadastro['textos']) =>
  Object.fromEntries(
    Object.entries(TEXTOS_DOS_LINKS).map(([chave, { padrao }]) => {
      // Both sides are trimmed, so stray spaces do not turn a factory text into a custom one. A
      // text the user clears is also stored as empty.
      const texto = textos[chave as ChaveDoTexto].trim()
      return [chave, texto === padrao.trim() ? '' : texto]
    }),
  )

export const cadastroParaGravar = (form: FormularioDoCadastro): Partial<Config> => ({
  funcoes: cargosEscritos(form.funcoes),
  ...textosParaGravar(form.textos),
  camposCadastro: form.camposCadastro.filter(c => c.rotulo.trim()).map(campoParaGravar),
  camposObrigatorios: form.camposObrigatorios,
  pedeDadosDoRecibo: form.pedeDadosDoRecibo,
})
