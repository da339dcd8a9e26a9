/*
 * Carries the eSocial section of a company between its stored record and an editable form, and
 * back. Opening turns each value into text and each absent block into null; checking returns a
 * message or false per field; saving converts the form back to record values. The save needs the
 * form as it was first opened as well as the edited one, because the comparison of the two tells
 * which fields the person touched. Keep that first copy unchanged while the window is open.
 */
import { ehDiaIso, type Mes } from '@/data/calendario/dias'
import { juntarEdicoes } from '@/data/gravacao/juntarEdicoes'
import { limparDocumento } from '@/data/texto/documento'
import { comVirgula } from '@/data/texto/numeros'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { temFormaDeCnpj } from '@/esocial/montagem/campos'
import type { Empresa, EsocialDaEmpresa } from '../tipos'
import { lerFap } from './formularioDaEmpresa'

/**
 * The plain text fields, which are opened and saved by the same loop. A new one must also go into
 * TEXTOS: the compiler rejects a wrong name there, but not a forgotten one.
 */
type CampoDeTexto =
  | 'iniValid'
  | 'dataAbertura'
  | 'cnpjSindicatoPadrao'
  | 'classTrib'
  | 'natJurid'
  | 'indCoop'
  | 'indConstr'
  | 'indDesFolha'
  | 'indOptRegEletron'
  | 'fpas'
  | 'codTercs'
  | 'filialDe'
  | 'inicioNaoPeriodicos'

export interface FormularioDoEsocial extends Record<CampoDeTexto, string> {
  /**
   * Null means the block is switched off, which is not the same as a block with blank fields: once
   * it is on, desde is required.
   */
  jaNoGoverno: {
    desde: string
    sistemaAnterior: string
    quemEnvia: string
    primeiraCompetencia: string
    ideTabRubrAnterior: string
  } | null
  planoDeSaude: { cnpjOperadora: string; registroAns: string } | null
  dataBasePadrao: string
  fapForaDaBase: string
}

const TEXTOS: readonly CampoDeTexto[] = [
  'iniValid',
  'dataAbertura',
  'cnpjSindicatoPadrao',
  'classTrib',
  'natJurid',
  'indCoop',
  'indConstr',
  'indDesFolha',
  'indOptRegEletron',
  'fpas',
  'codTercs',
  'filialDe',
  'inicioNaoPeriodicos',
]

export const SISTEMA_ANTERIOR = {
  desde: '',
  sistemaAnterior: '',
  quemEnvia: '',
  primeiraCompetencia: '',
  ideTabRubrAnterior: '',
}
export const PLANO_DE_SAUDE = { cnpjOperadora: '', registroAns: '' }

export function abrirEsocialDaEmpresa({ esocial = {} }: Pick<Empresa, 'esocial'>): FormularioDoEsocial {
  // The cast hides gaps from the compiler: a field left out of TEXTOS would be undefined here
  // despite its string type.
  const textos = Object.fromEntries(TEXTOS.map(campo => [campo, esocial[campo] ?? ''])) as Record<CampoDeTexto, string>
  const { jaNoGoverno, planoDeSaude, fapForaDaBase } = esocial
  // Stored blocks are spread over blank models, so that a field the record lacks opens as an empty
  // string. A numeric FAP such as 1.5 opens as "1,5".
  return {
    ...textos,
    jaNoGoverno: jaNoGoverno ? { ...SISTEMA_ANTERIOR, ...jaNoGoverno } : null,
    planoDeSaude: planoDeSaude ? { ...PLANO_DE_SAUDE, ...planoDeSaude } : null,
    dataBasePadrao: String(esocial.dataBasePadrao ?? ''),
    fapForaDaBase: typeof fapForaDaBase === 'number' ? comVirgula(fapForaDaBase) : (fapForaDaBase ?? ''),
  }
}

/** "202403" vira "2024-03" enquanto se digita. */
export function mascaraDeMes(texto: string): Mes {
  // Keeps at most six digits. The hyphen appears only from the fifth on: "2024" stays as it is and
  // "20243" becomes "2024-3", so deleting back past the hyphen works.
  const digitos = texto.replace(/\D/g, '').slice(0, 6)
  return digitos.length > 4 ? `${digitos.slice(0, 4)}-${digitos.slice(4)}` : digitos
}

const ehMes = (texto: string) => /^\d{4}-(0[1-9]|1[0-2])$/.test(texto)

/**
 * Each key holds false or its message. Fields inside the two blocks get keys of their own at the
 * top level, and blocks that are null raise no error. Most fields may be blank; desde and
 * cnpjOperadora may not once their block is on, and primeiraCompetencia is checked only when
 * quemEnvia is "este".
 */
export const errosDoEsocialDaEmpresa = (form: FormularioDoEsocial) => {
  const { iniValid, dataAbertura, jaNoGoverno, cnpjSindicatoPadrao, planoDeSaude, dataBasePadrao, fapForaDaBase } = form
  return {
    iniValid: !!iniValid && !ehMes(iniValid) && 'O início da validade é um mês (AAAA-MM).',
    dataAbertura: !!dataAbertura && !ehDiaIso(dataAbertura) && 'A data de abertura do CNPJ é um dia (DD/MM/AAAA).',
    desde:
      !!jaNoGoverno &&
      !ehMes(jaNoGoverno.desde) &&
      'Diga desde que mês a empresa está no eSocial pelo outro sistema (AAAA-MM).',
    primeiraCompetencia:
      jaNoGoverno?.quemEnvia === 'este' &&
      !!jaNoGoverno.primeiraCompetencia &&
      !ehMes(jaNoGoverno.primeiraCompetencia) &&
      'O primeiro mês enviado por este sistema é um mês (AAAA-MM).',
    cnpjSindicatoPadrao:
      !!cnpjSindicatoPadrao.trim() && !temFormaDeCnpj(cnpjSindicatoPadrao) && 'O CNPJ do sindicato tem 14 números.',
    cnpjOperadora:
      !!planoDeSaude &&
      !temFormaDeCnpj(planoDeSaude.cnpjOperadora) &&
      'O CNPJ da operadora do plano de saúde tem 14 números (ou desmarque o plano).',
    dataBasePadrao: !!dataBasePadrao && !/^([1-9]|1[0-2])$/.test(dataBasePadrao) && 'A data-base é um mês (1 a 12).',
    fapForaDaBase:
      !!fapForaDaBase.trim() &&
      lerFap(fapForaDaBase) === null &&
      'O FAP vai de 0,5000 a 2,0000, com até 4 casas (ex.: 1,0000).',
    fpas: !!form.fpas && !/^\d{3}$/.test(form.fpas) && 'O código FPAS tem 3 números (ex.: 515).',
    codTercs: !!form.codTercs && !/^\d{4}$/.test(form.codTercs) && 'O código de terceiros tem 4 números (ex.: 0115).',
  }
}

export type ErrosDoEsocialDaEmpresa = ErrosPorCampo<keyof ReturnType<typeof errosDoEsocialDaEmpresa>>

/**
 * Drops blank entries altogether and trims the others, so the stored blocks carry no empty
 * strings.
 */
const semVazios = <T extends Record<string, string>>(textos: T): Partial<T> =>
  Object.fromEntries(
    Object.entries(textos).flatMap(([campo, texto]) => (texto.trim() ? [[campo, texto.trim()]] : [])),
  ) as Partial<T>

/**
 * Runs on both the opened and the edited form, so that the two are compared in the same shape and
 * a stray space or a CNPJ mask does not look like an edit.
 */
function daSecao(form: FormularioDoEsocial): EsocialDaEmpresa {
  const { jaNoGoverno, planoDeSaude, dataBasePadrao } = form
  const textos = Object.fromEntries(TEXTOS.map(campo => [campo, form[campo].trim() || undefined]))
  // Order matters: the cleaned CNPJ must come after the spread of textos to replace the typed one.
  // In the same way desde is put back after semVazios, which could have dropped it.
  return {
    ...textos,
    cnpjSindicatoPadrao: limparDocumento(form.cnpjSindicatoPadrao) || undefined,
    jaNoGoverno: jaNoGoverno ? { ...semVazios(jaNoGoverno), desde: jaNoGoverno.desde } : undefined,
    planoDeSaude: planoDeSaude
      ? { ...semVazios(planoDeSaude), cnpjOperadora: limparDocumento(planoDeSaude.cnpjOperadora) }
      : undefined,
    dataBasePadrao: dataBasePadrao ? Number(dataBasePadrao) : undefined,
    fapForaDaBase: lerFap(form.fapForaDaBase),
  }
}

/** O que a seção não mostra, ou a pessoa não tocou, continua como está no registro; o que ela deixou em branco sai. */
export const esocialParaGravar = (
  form: FormularioDoEsocial,
  antes: FormularioDoEsocial,
  guardado: EsocialDaEmpresa = {},
): EsocialDaEmpresa => ({ fapForaDaBase: null, ...juntarEdicoes(daSecao(antes), daSecao(form), guardado) })
