import { onde } from '@nuvem/cliente/banco'
import type { ValeDesde } from '@nuvem/comum/anteriores'
import { hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { autorDaMudanca } from '@/folha/contrato/autorDaMudanca'
import { SITUACOES_A_CAMINHO, type SituacoesDoS2206 } from '@/folha/contrato/corrigirMudanca'
import { s2206ACaminho } from '../ficha/correcaoDoContrato'
import { estaDesligada } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'
import { comAMudancaDatada } from './comAMudancaDatada'
import { mudancasDaFicha } from './fichaDaLinha'
import type { lerEmpresas } from './organizacaoDaPlanilha'

/** Como mudam o salário e o cargo de quem já os tinha. */
export interface MudancaDeContratos {
  desde: ValeDesde | null
  /** O que vai a caminho do governo; nulo quando não se pôde saber. */
  situacoesDe: (fichaId: string) => SituacoesDoS2206 | null
}

/** Uma leitura para todas as linhas: a correção de uma mudança datada espera a resposta do governo a ela. */
export async function prepararMudancas(desde: ValeDesde | null): Promise<MudancaDeContratos> {
  if (!desde) return { desde, situacoesDe: () => null }
  const aCaminho = onde('situacao', 'in', [...SITUACOES_A_CAMINHO])
  const eventos = await lerUmaVez('esocial_eventos', aCaminho).catch(() => null)
  const daPessoa = eventos && agruparPor(eventos, ({ referencia }) => referencia?.funcionarioId)
  return { desde, situacoesDe: fichaId => daPessoa && s2206ACaminho(daPessoa.get(fichaId) ?? []) }
}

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
])

interface LinhaDeQuemExiste {
  ficha: Funcionario
  daLinha: Partial<Funcionario>
  /** O nome da empresa na linha. */
  empresa: string | undefined
  deQuemENovo: Partial<Funcionario>
}

/** O que se grava de uma linha na ficha que existe, e o que ela pede e não se faz por aqui. */
export async function mudancasDeQuemExiste(
  { ficha, daLinha, empresa, deQuemENovo }: LinhaDeQuemExiste,
  { achar, acharOuCriar }: ReturnType<typeof lerEmpresas>,
  { desde, situacoesDe }: MudancaDeContratos,
): Promise<{ mudancas: Partial<Funcionario>; ressalva?: string }> {
  const mudancas = mudancasDaFicha(ficha, daLinha, deQuemENovo)
  const outraEmpresa = !!empresa && !!ficha.empresaId && (await achar(empresa)) !== ficha.empresaId
  if (estaDesligada(ficha)) {
    const doContrato = Object.keys(mudancas).filter(campo => DO_CONTRATO.has(campo))
    const resto = Object.fromEntries(Object.entries(mudancas).filter(([campo]) => !DO_CONTRATO.has(campo)))
    const pedia = outraEmpresa || doContrato.some(campo => Object.hasOwn(daLinha, campo))
    return { mudancas: resto, ...(pedia && { ressalva: 'já saiu: readmita pela ficha' }) }
  }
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
    ...(outraEmpresa && { ressalva: 'outra empresa: transfira em eSocial → Pessoas' }),
  }
}
