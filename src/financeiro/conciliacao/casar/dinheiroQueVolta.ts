import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Fatura } from '@/faturamento/tipos'
import { type Devido, ehPelaFolha, type OQueAFolhaDeve } from '@/folha/pagamentos/lerDevidos'
import { pagouALinha } from '@/noites/livros/diariasPorPagar'
import { competenciaFechada } from '../../competenciaFechada'
import { competenciaDaDespesa, type Despesa } from '../../despesa'
import { ehSalarioDaFolha } from '../linhas/folha'
import { documentoDoMemo, nomeAparece } from '../linhas/memo'
import type { FuncionarioDaLinha } from '../linhas/tipos'
import type { CarimboDaConciliacao } from '../tipos'
import { baixasAEspera, ehDeOutraConta } from './baixasAEspera'
import type { Livros } from './baixasDaLinha'
import { carimbosDoTitulo } from './carimbos'
import type { Titulo } from './tipos'
import { descricaoDoTitulo, ehDosEventos, JANELA_DE_DIAS, tituloCancelado } from './titulo'

interface Passou<T> {
  titulo: T
  em: Dia
  valorCentavos: number
  /** Quem o pagou foi alguém, e não a linha: desfazê-la deixaria a conta paga. */
  aMao?: boolean
  /** Nenhuma linha do banco o explica ainda. */
  semLinha?: true
}

/** O que a linha levou ou trouxe, também por outros títulos. */
export const valorDaLinha = (titulo: Titulo, { fitid, rateio }: CarimboDaConciliacao): number =>
  rateio?.totalCentavos ?? (titulo.criadoPelaLinha === fitid ? (titulo.valorPagoCentavos ?? 0) : 0)

/** O que as linhas do banco já levaram ou trouxeram, pelos carimbos delas. */
function linhasDos<T extends Titulo>(titulos: readonly T[], contaId?: string | null): Passou<T>[] {
  return titulos
    .filter(titulo => !tituloCancelado(titulo))
    .flatMap(titulo =>
      carimbosDoTitulo(titulo, contaId).map(carimbo => ({
        titulo,
        em: carimbo.em,
        valorCentavos: valorDaLinha(titulo, carimbo),
        aMao: !!carimbo.baixaEm,
      })),
    )
}

const pagoHaPouco = ({ em }: { em: Dia }, data: Dia) => em <= data && em >= somarDias(data, -JANELA_DE_DIAS)

const DESFAZER_NA_CONTA = 'use "Desfazer o pagamento" na conta, e ignore as duas linhas.'

/** Enquanto a linha da saída estiver casada, a remessa não aceita que o dinheiro voltou. */
function comoDesfazerDiaria({ titulo, em, aMao, semLinha }: Passou<Despesa>, fechadoAte: string | null | undefined) {
  const naRemessa = (botao: string) => `use "${botao}", no detalhe da remessa, e ignore as duas linhas.`
  if (semLinha) return naRemessa('O dinheiro voltou')
  if (aMao) return `desfaça aquela linha, ${naRemessa('O dinheiro voltou')}`
  const antes = `${competenciaFechada(em, fechadoAte) ? 'reabra o mês antes, ' : ''}desfaça aquela linha`
  return pagouALinha(titulo)
    ? `${antes} e ignore as duas: a diária volta à fila.`
    : `${antes}, ${naRemessa('Devolver à fila')}`
}

function comoDesfazer(saida: Passou<Despesa>, fechadoAte: string | null | undefined): string {
  const { titulo, em, aMao } = saida
  if (ehDosEventos(titulo)) return comoDesfazerDiaria(saida, fechadoAte)
  // Numa folha, "Desfazer o pagamento" levaria os de toda a gente.
  const daFolha = ehSalarioDaFolha(titulo)
  if (aMao)
    return daFolha
      ? 'desfaça aquela linha e ignore as duas: quando pagar de novo, a linha nova confirma essa parte da folha.'
      : DESFAZER_NA_CONTA
  const { criadoPelaLinha } = titulo
  if (!competenciaFechada(criadoPelaLinha ? competenciaDaDespesa(titulo) : em, fechadoAte))
    return criadoPelaLinha
      ? 'desfaça aquela linha, que cancela a despesa criada por ela, e ignore as duas.'
      : 'desfaça aquela linha e ignore as duas: a conta volta a ficar por pagar.'
  return daFolha || criadoPelaLinha ? 'reabra o mês antes, desfaça aquela linha e ignore as duas.' : DESFAZER_NA_CONTA
}

const MAIS_NOMES = 3
const O_QUE_VOLTOU: Record<OQueAFolhaDeve, [oQue: string, voltou: string]> = {
  adiantamento: ['o adiantamento', 'voltou'],
  salario: ['o salário', 'voltou'],
  complementar: ['a folha complementar', 'voltou'],
  ferias: ['as férias', 'voltaram'],
  decimo: ['o 13º', 'voltou'],
  rescisao: ['a rescisão', 'voltou'],
}

/** O banco leva os salários todos numa linha, e devolve o de quem mudou de conta. */
function procuradorDoSalarioQueVolta(devidos: readonly Devido[] = []) {
  const porValor = agruparPor(
    devidos.filter(ehPelaFolha).filter(({ funcionarioId }) => funcionarioId),
    ({ centavos }) => centavos,
  )
  return ({ data, valorCentavos, memo, funcionario }: LinhaQueEntra): string[] => {
    const iguais = porValor.get(valorCentavos)?.filter(um => pagoHaPouco(um, data)) ?? []
    // Quem traz o documento de outro não está a devolver um salário.
    const dela = iguais.filter(um => (funcionario ? um.funcionarioId === funcionario.id : !documentoDoMemo(memo)))
    const ultimo = dela.at(-1)
    if (!ultimo) return []
    const nomes = [...new Set(dela.filter(({ oQue }) => oQue === ultimo.oQue).map(({ nome }) => nome))]
    const [oQue, voltou] = O_QUE_VOLTOU[ultimo.oQue]
    return [
      `Pode ser ${oQue} de ${nomes.slice(0, MAIS_NOMES).join(' ou de ')}, que ${voltou}: ignore esta linha e também a do novo pagamento.`,
    ]
  }
}

export interface LinhaQueEntra {
  data: Dia
  valorCentavos: number
  memo: string
  funcionario?: FuncionarioDaLinha | null
  /** De quem se sabe que é o dinheiro. */
  clienteId?: string | null
}

/** Quem reconhece, no que entra, o pagamento que voltou e o do cliente que pagou duas vezes: nenhum é venda. */
export function procuradorDoQueVolta(livros: Livros & { fechadoAte?: string | null }) {
  const { faturas, despesas, contaId, nomesDeClientes, fechadoAte } = livros
  function preparar() {
    const semLinha = despesas
      .flatMap(despesa => baixasAEspera('despesa', despesa))
      .filter(baixa => !ehDeOutraConta(baixa, contaId))
      .map(({ titulo, data: em, valorCentavos }): Passou<Despesa> => {
        return { titulo: titulo as Despesa, em, valorCentavos, aMao: true, semLinha: true }
      })
    return {
      saidas: agruparPor([...linhasDos(despesas, contaId), ...semLinha], um => um.valorCentavos),
      recebidas: agruparPor(linhasDos(faturas), um => um.valorCentavos),
    }
  }
  let preparado: ReturnType<typeof preparar> | undefined
  const salarioQueVolta = procuradorDoSalarioQueVolta(livros.devidos)

  return (linha: LinhaQueEntra, temTitulo = false): string[] => {
    const { data, valorCentavos, memo, clienteId } = linha
    if (valorCentavos <= 0) return []
    preparado ??= preparar()
    const pouco = (um: { em: Dia }) => pagoHaPouco(um, data)
    const saiu = preparado.saidas.get(valorCentavos)?.filter(pouco).at(-1)
    const doCliente = ({ titulo }: Passou<Fatura>) =>
      clienteId ? titulo.clienteId === clienteId : nomeAparece(nomesDeClientes?.get(titulo.clienteId) ?? '', memo)
    const recebida = preparado.recebidas.get(valorCentavos)?.find(um => pouco(um) && doCliente(um))
    if (!saiu && !recebida && !clienteId && !temTitulo) return salarioQueVolta(linha)
    const { fornecedorNome, descricao } = saiu?.titulo ?? {}
    return [
      ...(saiu
        ? [
            `Em ${diaBr(saiu.em)} saíram ${formatarCentavos(valorCentavos)} para ${fornecedorNome || descricao}. Se foi este dinheiro que voltou, ${comoDesfazer(saiu, fechadoAte)}`,
          ]
        : []),
      ...(recebida
        ? [
            `A ${descricaoDoTitulo('fatura', recebida.titulo).replace('Fatura', 'fatura')} já foi recebida em ${diaBr(recebida.em)}. Se o cliente pagou duas vezes, ignore esta linha e, quando devolver, também a da saída.`,
          ]
        : []),
    ]
  }
}
