import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { podiaPagarSe } from '@/folha/pagamentos/devidoNoDia'
import { DIAS_DE_AVANCO, ehPelaFolha } from '@/folha/pagamentos/lerDevidos'
import { pessoasDaLinha } from '../linhas/donoDoDocumento'
import { ehCompraNoDebito } from '../linhas/memo'
import type { LinhaPorExplicar, Livros } from './baixasDaLinha'
import type { Recado } from './jaNosLivros'
import type { procuradorDeQuemRecebeu } from './quemRecebeu'
import { procuradorDeSaidas } from './saidasDoBanco'
import { dizQueVoltou, movimentosSoltos, procuradorDosQueVoltamJuntos, qualVoltou } from './salariosQueVoltam'

/** De quanto eram os que uma linha devolveu. */
type SalariosQueVoltaram = (linha: LinhaPorExplicar) => readonly number[]

interface Volta {
  em: Dia
  /** Na mesma linha voltaram os de outros. */
  comOutros: boolean
}

/** Os dias em que um certo valor saiu da conta, ou um salário dele voltou a ela, sem que nada mais o explique. */
function lerOQuePassou(livros: Livros, ehSalario: (centavos: number) => boolean, queVoltaram: SalariosQueVoltaram) {
  const soltos = movimentosSoltos(livros)
  const queVoltamJuntos = procuradorDosQueVoltamJuntos(livros)
  const voltaram = new Map<number, Volta[]>()
  for (const movimento of soltos.toSorted((a, b) => a.data.localeCompare(b.data))) {
    const { data: em, valorCentavos, linha } = movimento
    const ehUm = ehSalario(valorCentavos)
    if (valorCentavos <= 0 || (linha && !ehUm && !dizQueVoltou(linha.memo))) continue
    const dosOutros = () => queVoltamJuntos(movimento).map(({ centavos }) => centavos)
    for (const centavos of linha ? queVoltaram(linha) : ehUm ? [valorCentavos] : dosOutros())
      voltaram.set(centavos, [...(voltaram.get(centavos) ?? []), { em, comOutros: centavos !== valorCentavos }])
  }
  return { sairam: agruparPor(soltos, ({ valorCentavos }) => -valorCentavos), voltaram }
}

/**
 * O banco leva os salários todos de uma vez, e devolve o de quem mudou de conta. Paga-se outra vez, à pessoa ou a quem ela disser: as
 * duas linhas anulam-se, e casada com a folha, ou lançada como despesa, a segunda contaria o salário duas vezes. Se o dela tinha saído
 * sozinho, quem se anula é a primeira, e esta paga a folha.
 */
export function procuradorDoSalarioPagoDeNovo(
  livros: Livros,
  quem: ReturnType<typeof procuradorDeQuemRecebeu>,
  salariosQueVoltaram: SalariosQueVoltaram,
) {
  const { devidos = [], despesas, contaId } = livros
  const salarios = agruparPor(
    devidos.filter(um => ehPelaFolha(um) && um.funcionarioId),
    ({ centavos }) => centavos,
  )
  const saidas = procuradorDeSaidas(despesas, quem)
  let passou: ReturnType<typeof lerOQuePassou> | undefined

  return ({ data, valorCentavos, memo, funcionario }: LinhaPorExplicar): Recado | null => {
    if (!salarios.has(-valorCentavos)) return null
    passou ??= lerOQuePassou(livros, centavos => salarios.has(centavos), salariosQueVoltaram)
    const voltaram = passou.voltaram.get(-valorCentavos)
    if (!voltaram || ehCompraNoDebito(memo)) return null
    const pessoas = pessoasDaLinha(funcionario).map(({ id }) => id)
    const podemSer = salarios
      .get(-valorCentavos)!
      .filter(um => podiaPagarSe(um, data) && (!pessoas.length || pessoas.includes(um.funcionarioId!)))
    if (!podemSer.length) return null
    const desde = somarDias(podemSer.map(({ em }) => em).sort()[0]!, -DIAS_DE_AVANCO)
    const ateEsta = (dia: Dia) => dia >= desde && dia <= data
    const jaCasadas = saidas.deste(-valorCentavos).filter(um => um.daFolha && um.contaId === contaId)
    const porCasar = passou.sairam.get(-valorCentavos) ?? []
    const sairam = [...porCasar.map(um => um.data), ...jaCasadas.map(({ em }) => em)].filter(ateEsta)
    const volta = voltaram.filter(({ em }) => ateEsta(em))[Math.max(0, sairam.length - 1)]
    if (!volta) return null
    const { oQue, voltou } = qualVoltou(podemSer)
    return {
      texto: `Em ${diaBr(volta.em)} ${voltou} ${oQue}, ${volta.comOutros ? 'com o de outros' : 'deste valor'}. Se este é o novo pagamento, ignore esta linha e aquela.`,
    }
  }
}
