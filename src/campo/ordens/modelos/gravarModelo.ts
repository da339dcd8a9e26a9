/*
 * Prepares and writes changes to order models, all in one collection keyed by model id. A record
 * holds what differs from the system's model plus the `desativado` flag, so saving first rebuilds
 * the whole model and then compares it field by field. Switching off and on touches the flag
 * alone, while going back to the default removes the text. The writing functions resolve to the
 * sentence to show the user.
 */
import { apagarCampo } from '@nuvem/cliente/banco'
import { novoId } from '@nuvem/comum/caminhos'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { setItem } from '@/data/gravacao/itens'
import { semLinhasVazias } from '../../plano/campos'
import { CAMPOS_DO_MODELO, type ModeloDeOrdem, type MudancaDeModelo, modelosDeOrdem } from '../../plano/modelosDeOrdem'
import { MODELOS_PRONTOS } from '../../plano/modelosProntos'

const MODELOS = 'ordens_servico_modelos'

/** A empresa tem o seu próprio texto para este modelo do sistema. */
export const foiEditado = (mudanca: MudancaDeModelo | undefined): boolean =>
  !!mudanca && CAMPOS_DO_MODELO.some(campo => mudanca[campo] !== undefined)

/** Parte do último do sistema, que é o geral. */
export function modeloNovo(): ModeloDeOrdem {
  // The clone keeps edits to the new model's lists from reaching the shared `MODELOS_PRONTOS`.
  // `sugerirPara` is left out of the copy. The `!` relies on that list never being empty.
  const { sugerirPara: _, ...geral } = structuredClone(MODELOS_PRONTOS.at(-1)!)
  // The id comes after the spread, so it replaces the system's id; otherwise saving would change
  // the general model instead of adding one.
  return { ...geral, id: novoId(), nome: '', proprio: true }
}

/**
 * A field without a problem gives false, not an absent key. The deadlines are tested as "not
 * greater than zero", which also catches NaN from an empty number box.
 */
export const errosDoModelo = ({ nome, sla }: ModeloDeOrdem) => ({
  nome: !nome.trim() && 'Dê um nome ao modelo.',
  sla: !(sla.respostaHoras > 0 && sla.solucaoHoras > 0) && 'Informe os prazos em horas.',
})

/**
 * Gives the form in which models are compared and stored: texts trimmed, and blank lines,
 * checklist items without text and fields without a label dropped. Fields keep their `id`, because
 * an order's answers are keyed by it.
 */
const paraGravar = (modelo: ModeloDeOrdem) => ({
  nome: modelo.nome.trim(),
  natureza: modelo.natureza,
  escopo: modelo.escopo,
  garantias: modelo.garantias,
  instrucoes: semLinhasVazias(modelo.instrucoes),
  riscos: semLinhasVazias(modelo.riscos),
  epis: semLinhasVazias(modelo.epis),
  materiais: semLinhasVazias(modelo.materiais),
  checklist: modelo.checklist.flatMap(({ texto, obrigatorio }) =>
    texto.trim() ? { texto: texto.trim(), obrigatorio } : [],
  ),
  sla: modelo.sla,
  exigeFotos: modelo.exigeFotos,
  exigeAceite: modelo.exigeAceite,
  campos: modelo.campos.flatMap(({ id, rotulo, tipo, obrigatorio, opcoes }) =>
    rotulo.trim() ? { id, rotulo: rotulo.trim(), tipo, obrigatorio, opcoes: semLinhasVazias(opcoes) } : [],
  ),
})

export async function gravarModelo(aoAbrir: ModeloDeOrdem, agora: ModeloDeOrdem): Promise<string> {
  const { id } = agora
  // O que está guardado é só o que difere do sistema: compara-se o modelo inteiro.
  const ler = (guardado: MudancaDeModelo) => {
    // The flag is forced to false so that a switched-off model still comes out of
    // `modelosDeOrdem`; without a match, `inteiro` would be undefined and `paraGravar` would
    // throw.
    const [inteiro] = modelosDeOrdem([{ ...guardado, id, desativado: false }]).filter(modelo => modelo.id === id)
    return paraGravar(inteiro!)
  }
  // Both sides pass through `paraGravar`, so "Jardins" against "Jardins " is no change. Saving
  // also puts a switched-off model back in use, through `sempre`.
  await gravarEdicao(MODELOS, id, paraGravar(aoAbrir), paraGravar(agora), {
    ler,
    criar: true,
    sempre: { desativado: false },
  })
  return 'Modelo gravado. As próximas ordens já saem com ele.'
}

export async function voltarAoPadrao({ id }: ModeloDeOrdem): Promise<string> {
  // Each text field gets a delete marker rather than an empty value: `foiEditado` looks for
  // anything other than undefined, so an empty string would still count as edited.
  const semTexto = Object.fromEntries(CAMPOS_DO_MODELO.map(campo => [campo, apagarCampo()]))
  await setItem(MODELOS, id, { ...semTexto, desativado: false })
  return 'Voltou ao texto padrão.'
}

export async function desativarModelo({ id }: ModeloDeOrdem): Promise<string> {
  // Just the flag is sent, so the company's text stays in the record for `reativarModelo` to bring
  // back.
  await setItem(MODELOS, id, { desativado: true })
  return 'Modelo desativado.'
}

export async function reativarModelo({ id }: ModeloDeOrdem): Promise<string> {
  await setItem(MODELOS, id, { desativado: false })
  return 'Modelo reativado: já se pode escolher nas ordens novas.'
}
