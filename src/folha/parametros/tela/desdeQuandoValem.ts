/*
 * Finds which parameters changed value, asks from which month the new values hold and prepares
 * what is to be saved, so that the payroll of an earlier month keeps reading what was in force
 * then. perguntarDesdeQuandoValem leads: it applies the changes to a copy of the stored
 * parameters, describes the old values for the question and, with the answer, completes the
 * changes. Plain fields just travel with the date, while fares and benefit profiles, being lists,
 * get their past written into their own items here.
 */
import {
  type ComValeDesde,
  camposLembrados,
  passouAOutro,
  registrarAnterior,
  SEMPRE,
  type ValeDesde,
} from '@nuvem/comum/anteriores'
import { valorNoCampo } from '@nuvem/comum/consulta'
import { copiaDoPerfil, nomeDoPerfil, novaVersaoDoPerfil } from '@/beneficios/perfis/perfis'
import { comOPassadoSalvo } from '@/beneficios/perfis/reajuste'
import { autoriaDeAgora } from '@/beneficios/perfis/tela/VersoesDoPerfil'
import { resumoDosValores } from '@/beneficios/perfis/valoresDoPerfil'
import type { IntegracaoVt, PerfilBeneficio, TarifaVt } from '@/beneficios/tipos'
import { nomeDaIntegracao } from '@/beneficios/transporte/integracoes'
import { registrosDe } from '@/beneficios/transporte/valeTransporte'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { comAsMudancas, type MudancasDosParametros } from '@/cadastro/parametros/rascunho'
import { hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { emLista } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import { pedirDesdeQuando } from '@/data/ui/janelas/pedirDesdeQuando'
import { horarioDosMinutos } from '@/escalas/jornada/horas'
import { primeirosNomes } from '../../fechamento/travasDoFechamento'
import { LEMBRADOS_DOS_PARAMETROS } from '../lembrados'
import { BASES_DA_INSALUBRIDADE, QUANTOS_ADICIONAIS } from './opcoesDoRisco'

type CampoLembrado = keyof typeof LEMBRADOS_DOS_PARAMETROS.porMes

/**
 * Zero, null and an absent amount all read as blank.
 */
const dinheiro = (valor: unknown) => (valor ? formatarCentavos(Number(valor)) : 'em branco')
const porcento = (valor: unknown) => percentualEmTexto(Number(valor))
const hora = (valor: unknown) => horarioDosMinutos(Number(valor))
const simOuNao = (valor: unknown) => (valor ? 'sim' : 'não')
/**
 * Builds a reader from a table of names. A key that the table lacks is shown as it is, so an old
 * option still gets a text.
 */
const de = (opcoes: Readonly<Record<string, string>>) => (valor: unknown) => opcoes[String(valor)] ?? String(valor)

/**
 * Pairs each remembered field with its label and the way to read its old value. Being a Record
 * over CampoLembrado, it stops compiling if a field starts being remembered by month and gets no
 * entry here. The ceiling by company ignores its value and answers with a fixed text.
 */
const COMO_SE_LE: Record<CampoLembrado, [rotulo: string, ler: (valor: unknown) => string]> = {
  'risco.baseInsalubridade': ['base da insalubridade', de(BASES_DA_INSALUBRIDADE)],
  'risco.salarioMinimoCentavos': ['salário mínimo', valor => (valor ? dinheiro(valor) : 'o da lei')],
  'risco.salarioMinimoEstadualCentavos': ['salário mínimo estadual', dinheiro],
  'risco.baseInsalubridadeFixaCentavos': ['valor da base', dinheiro],
  'risco.percentualPericulosidade': ['periculosidade', porcento],
  'risco.basePericulosidade': ['base da periculosidade', String],
  'risco.cumulacao': ['quem tem direito aos dois', de(QUANTOS_ADICIONAIS)],
  'salarioFamilia.tetoCentavos': ['teto do salário-família', valor => (valor ? dinheiro(valor) : 'o da portaria')],
  'salarioFamilia.cotaCentavos': ['cota do salário-família', valor => (valor ? dinheiro(valor) : 'a da portaria')],
  'noturno.percentual': ['adicional noturno', porcento],
  'noturno.inicioMin': ['começo da noite', hora],
  'noturno.fimMin': ['fim da noite', hora],
  'noturno.horaReduzida': ['hora noturna reduzida', simOuNao],
  'noturno.divisorHoras': ['divisor do noturno', String],
  'horaExtra.percentualComum': ['hora extra', porcento],
  'horaExtra.percentualDomingoFeriado': ['hora extra de domingo e feriado', porcento],
  'horaExtra.divisorHoras': ['divisor da hora extra', String],
  'horaExtra.pagarDsr': ['DSR sobre as extras', simOuNao],
  'horaExtra.regra12x36': ['extra do 12x36 como a comum', simOuNao],
  vtDescontoPct: ['desconto do vale-transporte', porcento],
  integracoesVT: [
    'integrações das passagens',
    lista => emLista(registrosDe(lista as IntegracaoVt[]).map(nomeDaIntegracao)) || 'nenhuma',
  ],
  tetoVtProporcionalPorEmpresa: ['teto do vale-transporte em cada empresa', () => 'o de antes'],
}

/**
 * Wraps the parameters in the document shape that valorNoCampo takes, so a dotted path such as
 * 'risco.cumulacao' can be looked up.
 */
const doCampo = (parametros: ParametrosDoDp, campo: string) => valorNoCampo({ id: '', dados: { ...parametros } }, campo)

/**
 * Fares are matched by id and compared by price, so a new name alone is not a change. From 450 to
 * 480 cents gives an entry with both prices; a fare that is new, or that had no price or a price
 * of 0, gives none, as there is no old price to remember.
 */
function tarifasQueMudaram(guardados: ParametrosDoDp, novos: ParametrosDoDp) {
  const eram = mapaPorId(registrosDe(guardados.tarifasVT))
  return registrosDe(novos.tarifasVT).flatMap(({ id, nome, valorCentavos: agora }) => {
    const era = eram.get(id)?.valorCentavos
    return era && era !== agora ? { id, nome, era, agora } : []
  })
}

/**
 * True when the start date and the number of past versions are both as stored. A null and an
 * absent start date count as equal, otherwise an untouched profile would look like a new version.
 */
const semVersaoNova = (era: PerfilBeneficio, agora: PerfilBeneficio) =>
  (era.vigenteDe ?? null) === (agora.vigenteDe ?? null) &&
  registrosDe(era.anteriores).length === registrosDe(agora.anteriores).length

/** Os perfis como estavam guardados, se os valores mudaram sem que se dissesse desde quando. */
function perfisQueMudaram(guardados: ParametrosDoDp, novos: ParametrosDoDp) {
  const eram = mapaPorId(registrosDe(guardados.perfis))
  return registrosDe(novos.perfis).flatMap(agora => {
    const era = eram.get(agora.id)
    // Leaves out a profile that was not stored before, which has no past, and one whose version
    // changed in the draft, where the start was already given on the profile itself.
    if (!era || !semVersaoNova(era, agora)) return []
    const depois: Readonly<Record<string, unknown>> = copiaDoPerfil(agora)
    // Compares the copies made by copiaDoPerfil, field by field, and one difference is enough. An
    // old value of 0, false or empty text is taken as null, that is, as blank.
    const mudou = Object.entries(copiaDoPerfil(era)).some(([campo, valor]) =>
      passouAOutro(valor || null, depois[campo]),
    )
    return mudou ? { id: era.id, era, agora } : []
  })
}

function comoSeLiaOPerfil({ era, agora }: ReturnType<typeof perfisQueMudaram>[number]): string {
  // A change may not show in the summary. Repeating an identical text would tell the user nothing,
  // so "as regras de antes" is used then.
  const valores = resumoDosValores(era)
  return `${valores === resumoDosValores(agora) ? 'as regras de antes' : valores} (${nomeDoPerfil(era)})`
}

/** Como se lê o que valia e passou a outro valor; vazio quando nada disso mudou. */
export function oQueValiaNosParametros(guardados: ParametrosDoDp, novos: ParametrosDoDp): string {
  const campos = camposLembrados(LEMBRADOS_DOS_PARAMETROS).flatMap(({ campo, emBranco }) => {
    const era = doCampo(guardados, campo)
    if (!passouAOutro(era, doCampo(novos, campo), emBranco)) return []
    // The cast takes for granted that each path given by camposLembrados has a reader above; one
    // without it would throw when the pair is taken apart.
    const [rotulo, ler] = COMO_SE_LE[campo as CampoLembrado]
    return `${ler(era ?? emBranco)} (${rotulo})`
  })
  const tarifas = tarifasQueMudaram(guardados, novos).map(({ nome, era }) => `${formatarCentavos(era)} (${nome})`)
  const perfis = perfisQueMudaram(guardados, novos).map(comoSeLiaOPerfil)
  return primeirosNomes([...campos, ...tarifas, ...perfis])
}

/** As passagens são uma lista só: quem as grava é que guarda o que cada uma já custou. */
export function comOPassadoDasTarifas(
  guardados: ParametrosDoDp,
  novos: ParametrosDoDp,
  valeDesde: ValeDesde,
): TarifaVt[] {
  // Rebuilds the whole list, since it is saved as one value. A fare missing from this map gets the
  // empty object, so era is undefined and its past is passed along untouched.
  const mudaram = mapaPorId(tarifasQueMudaram(guardados, novos))
  return registrosDe(novos.tarifasVT).map(({ anteriores = [], ...tarifa }) => {
    const { era, agora } = mudaram.get(tarifa.id) ?? {}
    const passado = era
      ? registrarAnterior(anteriores, { campo: 'valorCentavos', era, agora, valeDesde, porMes: true, hoje: hoje() })
      : anteriores
    // An empty past is left out of the fare instead of being saved as an empty list.
    return passado.length ? { ...tarifa, anteriores: passado } : tarifa
  })
}

/** O perfil que passou a outros valores fica, nos meses de antes, com os que estavam guardados. */
export function comOPassadoDosPerfis(
  guardados: ParametrosDoDp,
  novos: ParametrosDoDp,
  valeDesde: ValeDesde,
): PerfilBeneficio[] {
  // With SEMPRE the new values hold for all months, so there is no past to keep: the map is empty
  // and the profiles go back as they came.
  const mudaram = mapaPorId(valeDesde === SEMPRE ? [] : perfisQueMudaram(guardados, novos))
  return registrosDe(novos.perfis).map(perfil => {
    const mudou = mudaram.get(perfil.id)
    // Cuts the date down to its month, as in 2026-03-01 to 2026-03. The profile in hand already
    // has the edited values, so the stored one is passed next to supply those of the earlier
    // months. If no new version comes back, the profile stays as edited.
    const nova = mudou && novaVersaoDoPerfil(perfil, valeDesde.slice(0, 7), autoriaDeAgora())
    return nova ? comOPassadoSalvo(nova, mudou.era) : perfil
  })
}

/** As mudanças a gravar, com a data de que valem, se é preciso perguntá-la; nulo, se a pessoa desistiu. */
export async function perguntarDesdeQuandoValem(
  mudancas: MudancasDosParametros,
  guardados: ParametrosDoDp,
): Promise<ComValeDesde<MudancasDosParametros> | null> {
  // The changes hold only what was touched, so they are applied to the stored parameters first;
  // the comparisons need two complete sets.
  const novos = comAsMudancas(guardados, mudancas)
  const valia = oQueValiaNosParametros(guardados, novos)
  // With no remembered value changed there is nothing to ask: the changes go back without a date
  // and no window opens.
  if (!valia) return mudancas
  const valeDesde = await pedirDesdeQuando({
    titulo: 'Desde quando valem os novos valores?',
    mensagem: 'A folha lê em cada mês o que valia nele: refazer um mês anterior não o muda.',
    confirmar: 'Salvar',
    valia,
    porMes: true,
  })
  // Null means that the user gave up, and the caller must not save. It differs from the return
  // above, where saving goes on without a date.
  if (!valeDesde) return null
  // Runs only if the fares are among the changes. Otherwise the result is undefined, the spread
  // below adds nothing and an untouched list is not saved again. The same holds for the profiles.
  const tarifasVT = mudancas.tarifasVT && comOPassadoDasTarifas(guardados, novos, valeDesde)
  const perfis = mudancas.perfis && comOPassadoDosPerfis(guardados, novos, valeDesde)
  // The order matters: the lists with their past come after mudancas and replace the plain ones in
  // it.
  return { ...mudancas, ...(tarifasVT && { tarifasVT }), ...(perfis && { perfis }), valeDesde }
}
