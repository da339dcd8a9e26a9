import { apagarCampo } from '@nuvem/cliente/banco'
import { MarcaDeEscrita } from '@nuvem/comum/valores'
import { centavosDoTexto } from '@/data/calendario/textos'
import { formatarCentavosSemMoeda } from '@/data/texto/dinheiro'
import { comVirgula } from '@/data/texto/numeros'
import { passaASobrarIntervalo } from '@/escalas/jornada/escala'
import type { LotacaoAConferir } from '@/escalas/lotar/conferirLotacao'
import type { Lotacao } from '@/escalas/tipos'
import { CAMPOS_DA_FICHA, CAMPOS_DIGITADOS } from '../camposDaFicha'
import { acharCargo } from '../cargos'
import type { ParametrosDoDp } from '../parametros'
import { quemEntra } from '../quemEntra'
import type { Cargo, Funcionario } from '../tipos'
import type { FormularioDaFicha, FormularioDaLotacao, TextosDaFicha } from './tipos'

const lerNumero = (texto: string): number => Number(texto.replace(',', '.')) || 0
const numeroEmTexto = (numero: number | null | undefined): string => (numero ? comVirgula(numero) : '')
const dinheiroEmTexto = (centavos: number | null | undefined): string =>
  centavos ? formatarCentavosSemMoeda(centavos) : ''

const DINHEIRO = { ler: centavosDoTexto, escrever: dinheiroEmTexto }
const NUMERO = { ler: lerNumero, escrever: numeroEmTexto }

/** Pelo nome que o campo tem no formulário. */
const CONVERSOES = new Map(
  CAMPOS_DIGITADOS.map(campo => [
    campo.replace(/Centavos$/, ''),
    { campo, ...(CAMPOS_DA_FICHA.get(campo)?.formato === 'dinheiro' ? DINHEIRO : NUMERO) },
  ]),
)

const emTextos = (ficha?: Funcionario): TextosDaFicha =>
  Object.fromEntries(
    Array.from(CONVERSOES, ([texto, { campo, escrever }]) => [texto, escrever(ficha?.[campo])]),
  ) as TextosDaFicha

const FICHA_VAZIA: FormularioDaFicha = { nome: '', ...quemEntra(), ...emTextos() }

const ehVazio = (valor: unknown): boolean => valor === undefined || valor === null || valor === ''

export const mesmoValor = (a: unknown, b: unknown): boolean =>
  (ehVazio(a) && ehVazio(b)) || JSON.stringify(a) === JSON.stringify(b)

export interface FichaNoFormulario {
  form: FormularioDaFicha
  /** O salário mostrado é o do cargo, porque a ficha não tem o seu. */
  salarioDoCargo: boolean
}

/** Quem é novo entra na empresa em que se está trabalhando. */
export function abrirNoFormulario(
  ficha: Funcionario | null,
  cargos: readonly Cargo[],
  empresaId: string,
): FichaNoFormulario {
  if (!ficha) return { form: { ...FICHA_VAZIA, empresaId }, salarioDoCargo: false }
  const { id: _, valeTransporte: __, ...guardados } = ficha
  const presentes = Object.fromEntries(Object.entries(guardados).filter(([, valor]) => !ehVazio(valor)))
  const form: FormularioDaFicha = { ...FICHA_VAZIA, ...presentes, ...emTextos(ficha) }
  const base = acharCargo(cargos, ficha.cargo)?.salarioBaseCentavos ?? 0
  const salarioDoCargo = !((ficha.salarioCentavos ?? 0) > 0) && base > 0
  return { form: salarioDoCargo ? { ...form, salario: dinheiroEmTexto(base) } : form, salarioDoCargo }
}

export const salarioEmTexto = dinheiroEmTexto

export const semOsTextos = (form: FormularioDaFicha): Omit<FormularioDaFicha, keyof TextosDaFicha> =>
  Object.fromEntries(Object.entries(form).filter(([campo]) => !CONVERSOES.has(campo))) as FormularioDaFicha

const LOTACAO_VAZIA: FormularioDaLotacao = {
  postoId: '',
  tipoJornada: '12x36',
  diasFolga: [],
  horaEntrada: '',
  horaSaida: '',
  diaBase: '',
  dispositivosPermitidos: [],
  pontoLivre: false,
  almocoFixo: false,
  almocoSaida: '',
  almocoVolta: '',
  toleranciaAtrasoMin: '',
  minutosParaFalta: '',
  intervaloMin: '',
}

// Zero é um valor: um intervalo de 0 minuto não é o mesmo que nenhum declarado.
const minutosEmTexto = (minutos: number | null | undefined): string => (ehVazio(minutos) ? '' : String(minutos))
const lerMinutos = (texto: string): number | null => (texto.trim() ? Math.round(lerNumero(texto)) : null)
const minutosOuNada = (texto: string) => lerMinutos(texto) ?? apagarCampo()

export function abrirLotacao(
  lotacao: Lotacao | undefined,
  { intervaloPadraoMin }: Pick<ParametrosDoDp, 'intervaloPadraoMin'>,
): FormularioDaLotacao {
  if (!lotacao) return { ...LOTACAO_VAZIA, intervaloMin: minutosEmTexto(intervaloPadraoMin) }
  const campos = Object.keys(LOTACAO_VAZIA) as (keyof FormularioDaLotacao)[]
  const guardados = campos.filter(campo => !ehVazio(lotacao[campo])).map(campo => [campo, lotacao[campo]])
  return {
    ...LOTACAO_VAZIA,
    ...Object.fromEntries(guardados),
    toleranciaAtrasoMin: minutosEmTexto(lotacao.toleranciaAtrasoMin),
    minutosParaFalta: minutosEmTexto(lotacao.minutosParaFalta),
    intervaloMin: minutosEmTexto(lotacao.intervaloMin),
  }
}

/** Enquanto ninguém digita o intervalo, o que sobra num turno curto dá lugar ao da lei, que é o campo em branco. */
export const comOIntervaloDoTurno = (form: FormularioDaLotacao, guardada: Lotacao | undefined): FormularioDaLotacao =>
  passaASobrarIntervalo(guardada, { ...form, intervaloMin: lerMinutos(form.intervaloMin) })
    ? { ...form, intervaloMin: '' }
    : form

/** O que gravar da escala: estes campos, ou todos para uma lotação que nasce. */
export function lotacaoParaGravar(
  form: FormularioDaLotacao,
  campos: readonly (keyof FormularioDaLotacao)[] = Object.keys(LOTACAO_VAZIA) as (keyof FormularioDaLotacao)[],
): Record<string, unknown> {
  const completa = {
    ...form,
    toleranciaAtrasoMin: minutosOuNada(form.toleranciaAtrasoMin),
    minutosParaFalta: minutosOuNada(form.minutosParaFalta),
    intervaloMin: lerMinutos(form.intervaloMin),
  }
  return Object.fromEntries(campos.map(campo => [campo, completa[campo]]))
}

/** O posto e a jornada do formulário, por cima do resto do que está guardado. */
export function lotacaoComoFica(form: FormularioDaLotacao, guardada: Lotacao | undefined): LotacaoAConferir {
  const { postoId, tipoJornada, horaEntrada, horaSaida, diaBase, diasFolga } = form
  const jornada = {
    tipoJornada,
    horaEntrada,
    horaSaida,
    diaBase,
    diasFolga,
    intervaloMin: lerMinutos(form.intervaloMin),
  }
  return { ...guardada, postoId, ...jornada }
}

const aparar = (valor: unknown): unknown => (typeof valor === 'string' ? valor.trim() : valor)

/**
 * O que gravar destes campos do formulário. Só os que a pessoa mudou: o que outra tela gravou enquanto a ficha estava
 * aberta fica como está. Um texto apagado vira ""; um número ou uma estrutura apagados somem do registro.
 */
export function camposParaGravar(
  form: FormularioDaFicha,
  campos: readonly (keyof FormularioDaFicha)[],
): Record<string, unknown> {
  return Object.fromEntries(
    campos.map(campo => {
      const conversao = CONVERSOES.get(campo)
      if (conversao) return [conversao.campo, conversao.ler(form[campo] as string) || apagarCampo()]
      return [campo, aparar(form[campo]) ?? apagarCampo()]
    }),
  )
}

/** Para um registro que nasce: sem o que está vazio. */
export const soOsPreenchidos = (dados: object): Record<string, unknown> =>
  Object.fromEntries(Object.entries(dados).filter(([, valor]) => !ehVazio(valor) && !(valor instanceof MarcaDeEscrita)))
