import { SEMPRE, type ValeDesde } from '@nuvem/comum/anteriores'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { trocar } from '@/data/gravacao/mudancasDaEdicao'
import { autorDaMudanca } from '../contrato/autorDaMudanca'
import { lerS2206ACaminho, type SituacoesDaFicha } from '../ficha/correcaoDoContrato'
import { admissaoDepoisDoAnterior, passamOsAdicionais, usaMatriculaDe } from '../readmissao'
import { estaDesligada } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'
import { ehFreelancer } from '../vinculo'
import type { CampoDaPlanilha } from './camposDaPlanilha'
import { comAMudancaDatada } from './comAMudancaDatada'
import { type LinhaLida, mudancasDaFicha } from './fichaDaLinha'
import type { lerEmpresas } from './organizacaoDaPlanilha'

/** Como mudam o salário e o cargo de quem já os tinha. */
export interface MudancaDeContratos {
  desde: ValeDesde | null
  situacoesDe: SituacoesDaFicha
}

/** A correção de uma mudança datada espera a resposta do governo a ela. */
export const prepararMudancas = async (desde: ValeDesde | null): Promise<MudancaDeContratos> => ({
  desde,
  situacoesDe: desde ? await lerS2206ACaminho() : () => null,
})

const DO_CONTRATO: ReadonlySet<string> = new Set<keyof Funcionario>([
  'empresaId',
  'vinculo',
  'status',
  'admissao',
  'matricula',
  'cargo',
  'setor',
  'salarioCentavos',
  'horaEntrada',
  'vigenciasContratuais',
])

/** Uma importação demora: do contrato, só se grava por cima do que se leu, e a promoção registrada entretanto não se perde. */
export const seOContratoEOMesmo = (ficha: Funcionario, mudancas: object): object =>
  Object.fromEntries(
    Object.entries(mudancas).map(([campo, valor]) => [
      campo,
      DO_CONTRATO.has(campo) ? trocar(ficha[campo as keyof Funcionario], valor) : valor,
    ]),
  )

const DO_CONTRATO_NA_LINHA: ReadonlySet<string> = new Set<CampoDaPlanilha>([
  'empresa',
  'vinculo',
  'admissao',
  'matricula',
  'cargo',
  'setor',
  'salario',
  'horaEntrada',
  'feriasEmAbertoDesde',
  'diasDeFeriasEmAberto',
])

/** A planilha de antes de uma readmissão ainda diz o contrato que acabou: dela só serve o que é da pessoa. */
export function semOContratoQueAcabou(
  linha: LinhaLida,
  ficha: Funcionario | undefined,
): { linha: LinhaLida; ressalva?: string } {
  const { admissao, matricula, ...resto } = linha
  const acabou = ficha?.contratosAnteriores?.at(-1)
  const matriculaDele = usaMatriculaDe(ficha?.contratosAnteriores, matricula)
  const ehDele = admissao ? !admissaoDepoisDoAnterior({ ...ficha, admissao }) : matriculaDele
  if (!acabou || !(ehDele || matriculaDele)) return { linha }
  if (!ehDele) return { linha: { ...resto, admissao }, ressalva: 'a matrícula é de um contrato que acabou: não entrou' }
  return {
    linha: Object.fromEntries(Object.entries(linha).filter(([campo]) => !DO_CONTRATO_NA_LINHA.has(campo))),
    ressalva: `a linha é do contrato que acabou em ${diaBr(acabou.desligamentoEm)}: do contrato, nada entrou`,
  }
}

interface LinhaDeQuemExiste {
  ficha: Funcionario
  daLinha: Partial<Funcionario>
  /** O nome da empresa na linha. */
  empresa: string | undefined
  /** O que a linha diz; a ficha que tem um fica com o seu. */
  vinculo: string | undefined
  deQuemENovo: Partial<Funcionario>
  /** Um colega mudou o contrato depois de a importação o ler. */
  contratoMudou: boolean | undefined
}

const MUDOU_ENTRETANTO = 'o contrato mudou enquanto a importação andava, e ficou como está: confira-o'

/** De quem não tem um contrato em vigor, a planilha só muda o que é da pessoa: o que se diz a quem importa; vazio, dos outros. */
export function porQueNaoMudaOContrato(ficha: Funcionario): string {
  if (ficha.contratacaoCancelada) return 'a contratação foi cancelada: um Admin desfaz isso na ficha'
  if (estaDesligada(ficha)) return 'já saiu: readmita pela ficha'
  return ehFreelancer(ficha) ? 'recebe por diária: contrate pela ficha' : ''
}

/** O que se grava de uma linha na ficha que existe, e o que ela pede e não se faz por aqui. */
export async function mudancasDeQuemExiste(
  { ficha, daLinha, empresa, vinculo, deQuemENovo, contratoMudou }: LinhaDeQuemExiste,
  { achar, acharOuCriar }: ReturnType<typeof lerEmpresas>,
  { desde, situacoesDe }: MudancaDeContratos,
): Promise<{ mudancas: Partial<Funcionario>; ressalva?: string }> {
  const mudancas = mudancasDaFicha(ficha, daLinha, deQuemENovo)
  const outraEmpresa = !!empresa && !!ficha.empresaId && (await achar(empresa)) !== ficha.empresaId
  const outroVinculo = !!vinculo && !!ficha.vinculo && vinculo !== ficha.vinculo
  const ressalva = porQueNaoMudaOContrato(ficha) || (contratoMudou && MUDOU_ENTRETANTO)
  if (ressalva) {
    const doContrato = Object.keys(mudancas).filter(campo => DO_CONTRATO.has(campo))
    const resto = Object.fromEntries(Object.entries(mudancas).filter(([campo]) => !DO_CONTRATO.has(campo)))
    const pedia = outraEmpresa || outroVinculo || doContrato.some(campo => Object.hasOwn(daLinha, campo))
    return { mudancas: resto, ...(pedia && { ressalva }) }
  }
  const outraFuncao =
    !!mudancas.cargo && !!ficha.cargo && desde !== SEMPRE && !passamOsAdicionais(ficha.cargo, mudancas.cargo)
  const aVerNaFicha = [
    outraEmpresa && 'outra empresa: transfira em eSocial → Pessoas',
    outroVinculo && 'outro vínculo: mude na ficha',
    outraFuncao &&
      (ficha.adicionalPericulosidade || !!ficha.insalubridadePct) &&
      'mudou de função, e a ficha continua com o adicional de risco da anterior: confira-o',
  ].filter(Boolean)
  const empresaId = empresa && !ficha.empresaId && (await acharOuCriar(empresa))
  return {
    mudancas: comAMudancaDatada(
      ficha,
      { ...mudancas, ...(empresaId && { empresaId }) },
      {
        motivo: 'Importação de planilha',
        autor: autorDaMudanca(),
        hoje: hoje(),
        desde,
        situacoes: situacoesDe(ficha.id),
      },
    ),
    ...(aVerNaFicha.length > 0 && { ressalva: aVerNaFicha.join('; ') }),
  }
}
