import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { podiaPagarSe } from '@/folha/pagamentos/devidoNoDia'
import { DIAS_DE_AVANCO, ehPelaFolha } from '@/folha/pagamentos/lerDevidos'
import { pessoasDaLinha } from '../linhas/donoDoDocumento'
import { ehCompraNoDebito } from '../linhas/memo'
import type { LinhaPorExplicar, Livros } from './baixasDaLinha'
import { qualVoltou } from './dinheiroQueVolta'
import { provasDoIgnorado } from './jaFeitas'
import type { Recado } from './jaNosLivros'
import type { procuradorDeQuemRecebeu } from './quemRecebeu'
import { procuradorDeSaidas } from './saidasDoBanco'
import { distanciaEmDias, JANELA_DE_DIAS } from './titulo'

/** Os dias em que passou pela conta um certo valor, ou voltou a ela, sem que nada mais o explique. */
function procuradorDosDias(
  { contas = [], contaId, transferencias = [], porResolver = [] }: Livros,
  ehSalarioQueVoltou: (linha: LinhaPorExplicar) => boolean,
) {
  const conta = contas.find(({ id }) => id === contaId)
  // O que só mudou de conta também se ignora.
  const soMudou = (data: Dia, centavos: number) =>
    transferencias.some(
      um =>
        um.valorCentavos === centavos &&
        [um.deContaId, um.paraContaId].includes(contaId!) &&
        distanciaEmDias(um.em, data) <= JANELA_DE_DIAS,
    )
  const ignoradas = agruparPor(conta ? provasDoIgnorado(conta) : [], ({ valorCentavos }) => valorCentavos)
  const esperam = agruparPor(porResolver, ({ valorCentavos }) => valorCentavos)
  const jaLidos = new Map<number, Dia[]>()
  return (valorCentavos: number): readonly Dia[] => {
    if (!jaLidos.has(valorCentavos)) {
      const linhas = esperam.get(valorCentavos)?.filter(um => valorCentavos < 0 || ehSalarioQueVoltou(um)) ?? []
      const provas = ignoradas.get(valorCentavos)?.filter(um => !soMudou(um.data, Math.abs(valorCentavos))) ?? []
      jaLidos.set(valorCentavos, [...linhas, ...provas].map(({ data }) => data).sort())
    }
    return jaLidos.get(valorCentavos)!
  }
}

/**
 * O banco leva os salários todos de uma vez, e devolve o de quem mudou de conta. Paga-se outra vez, à pessoa ou a quem ela disser: as
 * duas linhas anulam-se, e casada com a folha, ou lançada como despesa, a segunda contaria o salário duas vezes. Se o dela tinha saído
 * sozinho, quem se anula é a primeira, e esta paga a folha.
 */
export function procuradorDoSalarioPagoDeNovo(
  livros: Livros,
  quem: ReturnType<typeof procuradorDeQuemRecebeu>,
  ehSalarioQueVoltou: (linha: LinhaPorExplicar) => boolean,
) {
  const { devidos = [], despesas, contaId } = livros
  const salarios = agruparPor(
    devidos.filter(um => ehPelaFolha(um) && um.funcionarioId),
    ({ centavos }) => centavos,
  )
  const saidas = procuradorDeSaidas(despesas, quem)
  let dias: ReturnType<typeof procuradorDosDias> | undefined

  return ({ data, valorCentavos, memo, funcionario }: LinhaPorExplicar): Recado | null => {
    if (!salarios.has(-valorCentavos)) return null
    dias ??= procuradorDosDias(livros, ehSalarioQueVoltou)
    if (!dias(-valorCentavos).length || ehCompraNoDebito(memo)) return null
    const pessoas = pessoasDaLinha(funcionario).map(({ id }) => id)
    const podemSer = salarios
      .get(-valorCentavos)!
      .filter(um => podiaPagarSe(um, data) && (!pessoas.length || pessoas.includes(um.funcionarioId!)))
    if (!podemSer.length) return null
    const desde = somarDias(podemSer.map(({ em }) => em).sort()[0]!, -DIAS_DE_AVANCO)
    const ateEsta = (dia: Dia) => dia >= desde && dia <= data
    const jaCasadas = saidas.deste(-valorCentavos).filter(um => um.daFolha && um.contaId === contaId)
    const sairam = [...dias(valorCentavos), ...jaCasadas.map(({ em }) => em)].filter(ateEsta)
    const em = dias(-valorCentavos).filter(ateEsta)[Math.max(0, sairam.length - 1)]
    if (!em) return null
    const { oQue, voltou } = qualVoltou(podemSer)
    return {
      texto: `Em ${diaBr(em)} ${voltou} ${oQue}, deste valor. Se este é o novo pagamento, ignore esta linha e aquela.`,
    }
  }
}
