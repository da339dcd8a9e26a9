import { camposLembrados, passouAOutro, SEMPRE, type ValeDesde } from '@nuvem/comum/anteriores'
import { iguais, valorNoCampo } from '@nuvem/comum/consulta'
import { type DadosCrus, MarcaDeEscrita } from '@nuvem/comum/valores'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { desdeQuandoAoAbrir, type RespostaDesdeQuando } from '@/data/ui/formulario/respostaDesdeQuando'
import { LEMBRADOS_DA_FICHA, LEMBRADOS_DO_VINCULO, SEGUE_O_VALE_REFEICAO } from '../lembrados'
import type { DescontoRecorrente, ExcecaoDeBeneficio, Funcionario } from '../tipos'
import { ehEmpregado, ehFreelancer } from '../vinculo'
import { lerRegistroDaFicha } from './historico'
import { diferencas } from './registroDoHistorico'
import { rotuloDoCampoDaFicha } from './rotulosDoHistorico'

/** Cada uma tem a sua aba, e a sua resposta a "desde quando?". */
export type ParteComPassado = 'contrato' | 'beneficios'

const parteDoCampo = (campo: string): ParteComPassado =>
  rotuloDoCampoDaFicha(campo).secao === 'Benefícios' ? 'beneficios' : 'contrato'

/** Um campo de que se lê o passado, e que a gravação passa de um valor a outro. */
export interface MudancaComPassado {
  campo: string
  porMes: boolean
  era: unknown
  agora: unknown
  /** Como se lê na tela; de um mapa, uma linha para cada parte que mudou. */
  linhas: { campo: string; rotulo: string; de: string; para: string }[]
}

/** `novos` são os campos como vão ser gravados; os que faltam não mudam. */
export function mudancasComPassado(
  guardada: Funcionario,
  novos: DadosCrus,
): Record<ParteComPassado, MudancaComPassado[]> {
  const semMarcas = Object.fromEntries(
    Object.entries(novos).map(([campo, valor]) => [campo, valor instanceof MarcaDeEscrita ? null : valor]),
  )
  const mudancas = camposLembrados(LEMBRADOS_DA_FICHA).flatMap(({ campo, emBranco, porMes }): MudancaComPassado[] => {
    if (!Object.hasOwn(novos, campo.split('.')[0]!)) return []
    const guardado = valorNoCampo({ id: '', dados: { ...guardada } }, campo)
    const era = guardado ?? (emBranco === SEGUE_O_VALE_REFEICAO ? guardada.usaVR === true : guardado)
    const agora = valorNoCampo({ id: '', dados: semMarcas }, campo)
    if (!passouAOutro(era, agora, emBranco)) return []
    const registro = { tipo: 'mudou', mudancas: diferencas({ [campo]: era }, { [campo]: agora }) } as const
    return [{ campo, porMes, era, agora, linhas: lerRegistroDaFicha(registro, { podeVerSalario: true }).itens }]
  })
  const da = (parte: ParteComPassado) => mudancas.filter(({ campo }) => parteDoCampo(campo) === parte)
  return { contrato: da('contrato'), beneficios: da('beneficios') }
}

/** O que a pergunta diz que continua valendo até a véspera. */
export function oQueValia(mudancas: readonly MudancaComPassado[]): string {
  const linhas = mudancas.flatMap(mudanca => mudanca.linhas)
  const valor = (de: string) => (de === '—' ? 'nada' : de)
  return linhas.length === 1
    ? valor(linhas[0]!.de)
    : linhas.map(({ rotulo, de }) => `${valor(de)} (${rotulo.toLowerCase()})`).join(', ')
}

const soOsValores = ({ de: _, ate: __, motivo: ___, por: ____, em: _____, ...valores }: ExcecaoDeBeneficio) => valores

/** A exceção já diz de que mês vale; mexer só nas datas ou no motivo dela corrige a que havia. */
function desdeDaExcecao({ era, agora }: MudancaComPassado): RespostaDesdeQuando {
  const [antes, depois] = [era, agora] as [ExcecaoDeBeneficio, ExcecaoDeBeneficio | null]
  if (!depois?.de) return null
  if (iguais(soOsValores(antes), soOsValores(depois))) return SEMPRE
  return depois.de === antes.de ? null : `${depois.de}-01`
}

/** A autorização e o primeiro mês que faltavam dizem como já era; o que se encerra deixa de valer num mês. */
function desdeDosDescontos({ era, agora }: MudancaComPassado): RespostaDesdeQuando {
  const oQueSeDesconta = (descontos: unknown) =>
    (descontos as DescontoRecorrente[] | null)?.map(({ ativo, valorCentavos }) => [ativo !== false, valorCentavos])
  return iguais(oQueSeDesconta(era), oQueSeDesconta(agora)) ? SEMPRE : null
}

const JA_DIZEM_DESDE_QUANDO: Readonly<Record<string, (mudanca: MudancaComPassado) => RespostaDesdeQuando>> = {
  beneficioExcecao: desdeDaExcecao,
  descontosRecorrentes: desdeDosDescontos,
}

/** A resposta marcada enquanto ninguém deu outra. */
export function desdeQuandoDaParte(
  { admissao }: Pick<Funcionario, 'admissao'>,
  mudancas: readonly MudancaComPassado[],
): RespostaDesdeQuando {
  const [primeira, ...outras] = mudancas
  const pelaMudanca = primeira && !outras.length ? JA_DIZEM_DESDE_QUANDO[primeira.campo]?.(primeira) : null
  return desdeQuandoAoAbrir(admissao) ?? pelaMudanca ?? null
}

/** Até lá a ficha já diria outro vínculo, e o governo não aceita saber antes. */
export const erroDoDiaPorVir = (
  mudancas: readonly MudancaComPassado[],
  resposta: RespostaDesdeQuando,
  diaDeHoje: Dia = hoje(),
): string | false =>
  ehDiaIso(resposta) &&
  resposta > diaDeHoje &&
  mudancas.some(({ campo }) => campo in LEMBRADOS_DO_VINCULO) &&
  'O vínculo e a experiência só mudam de hoje para trás: registre a mudança no dia em que ela começa.'

const deEmpregadoPassa = (
  mudancas: readonly MudancaComPassado[],
  aSer: (pessoa: { vinculo: string }) => boolean,
): boolean =>
  mudancas.some(
    ({ campo, era, agora }) =>
      campo === 'vinculo' && ehEmpregado({ vinculo: String(era) }) && aSer({ vinculo: String(agora) }),
  )

const voltaADiaria = (mudancas: readonly MudancaComPassado[]): boolean => deEmpregadoPassa(mudancas, ehFreelancer)

/** O contrato que valeu acaba com a saída, e o acerto dela: a diária só toma o lugar do que não chegou a ser. */
export const erroDeVoltarADiaria = (
  mudancas: readonly MudancaComPassado[],
  resposta: RespostaDesdeQuando,
): string | false =>
  resposta !== SEMPRE &&
  voltaADiaria(mudancas) &&
  'O contrato que já valeu acaba-se na aba Saída, com o acerto dele. Se não chegou a valer, diga que é uma correção.'

/** Quem passa a PJ ou a estágio continua na ficha, e o acerto do emprego só se calcula de quem ainda o tem. */
export const avisoDoAcertoPorFazer = (
  mudancas: readonly MudancaComPassado[],
  resposta: RespostaDesdeQuando,
): string | false =>
  resposta !== SEMPRE &&
  deEmpregadoPassa(mudancas, pessoa => !ehEmpregado(pessoa) && !ehFreelancer(pessoa)) &&
  'O emprego acaba aqui, e depois de salvar já não se calcula o acerto dele (férias, 13º e FGTS). Se ainda é devido, faça-o antes, na aba Saída.'

/**
 * De quem foi readmitido, a correção é do contrato de agora: o anterior fica como foi. O contrato que não chegou a valer não valeu
 * desde a admissão, ainda que entretanto tenha passado da experiência.
 */
export const dataDaResposta = (
  { admissao, contratosAnteriores }: Pick<Funcionario, 'admissao' | 'contratosAnteriores'>,
  resposta: ValeDesde,
  mudancas: readonly MudancaComPassado[] = [],
): ValeDesde =>
  resposta === SEMPRE && admissao && (contratosAnteriores?.length || voltaADiaria(mudancas)) ? admissao : resposta

/** O que gravar da ficha, com a data de que vale; os benefícios vão à parte quando a deles é outra. */
export function comAsDatas(
  campos: Record<string, unknown>,
  { contrato, beneficios }: Partial<Record<ParteComPassado, ValeDesde>>,
): Record<string, unknown>[] {
  const valeDesde = contrato ?? beneficios
  if (!valeDesde) return [campos]
  if (contrato === beneficios || !contrato || !beneficios) return [{ ...campos, valeDesde }]
  const da = (parte: ParteComPassado) =>
    Object.fromEntries(Object.entries(campos).filter(([campo]) => parteDoCampo(campo) === parte))
  return [
    { ...da('contrato'), valeDesde: contrato },
    { ...da('beneficios'), valeDesde: beneficios },
  ]
}
