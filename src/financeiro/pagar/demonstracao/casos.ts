/*
 * Builds a fixed set of expenses around today, so that the list has an example of each situation:
 * overdue, postponed, partly paid, in a remittance, refused, reversed, deleted and so on. Small
 * local builders start from a pending expense and layer approval, payment or other marks over it.
 * Dates are offsets in days from today, which keeps the situations true whenever the demonstration
 * is generated. The real payment, reversal and instalment functions are used where one applies, so
 * those records have the shape the program itself produces.
 */
import { SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { type FornecedorDeExemplo, fornecedorDeExemplo } from '@/cadastro/demonstracao/fornecedores'
import { type Dia, type Mes, somarDias } from '@/data/calendario/dias'
import type { Despesa } from '@/data/lancamentos/despesa'
import { mesesAtras, naManhaDe, QUEM_FATURA } from '@/faturamento/demonstracao/historia'
import { centroDeExemplo } from '../../plano/demonstracao'
import { POSTO_NO_PREJUIZO } from '../../recorrentes/demonstracao'
import { estornarPagamentos } from '../../registrarPagamento'
import { etiquetaDoPagamento, nomeDaRemessa } from '../../remessa/cnab240'
import { parcelarDespesa } from '../lancar/parcelarDespesa'
import { aprovada, atoDe, emDia, lancada, pagaEm, QUEM_APROVA } from './historia'

/** É o único posto do cliente: no mês do conserto, gastou-se nele mais do que o contrato rende. */
export const POSTO_DA_AVARIA = 'posto-40'
/** O mês em que dois limites de gasto foram passados. */
export const mesDosEstouros = (hoje: Dia): Mes => mesesAtras(hoje, 4)

/** Uma conta em cada situação em que a lista as mostra. */
export function casosDeHoje(hoje: Dia): Despesa[] {
  const dia = (n: number) => somarDias(hoje, n)
  // Shared by the calls to conta, so the reference depends on call order: the first one made,
  // daOficina, gets 7301. A call inserted earlier renumbers those after it.
  let nota = 7300
  // The competence falls ten days before the due date, but no later than two days ago: due in 4
  // days gives -6, due in 15 gives -2 rather than 5.
  const conta = (id: string, de: FornecedorDeExemplo, descricao: string, valorCentavos: number, vence: number) =>
    lancada(`conta-${id}`, {
      ...fornecedorDeExemplo(de),
      descricao,
      valorCentavos,
      referencia: String(++nota),
      empresaId: VIGILANCIA,
      dataCompetencia: dia(Math.min(vence - 10, -2)),
      dataVencimento: dia(vence),
    })
  const daOperacao = { centroCustoId: centroDeExemplo('operacional') }
  // Approves without paying, whatever the due date. The overdue case needs this, because emDia
  // would pay it.
  const liberada = (...dados: Parameters<typeof conta>) => aprovada({ ...conta(...dados), ...daOperacao }, hoje)
  // Moves the expense to the 10th and 25th of a month four months back, replacing the dates given
  // to conta. previstoPara must move too, as lancada had already copied it from the old due date.
  // Being past due, it comes out of emDia paid.
  const noMesDosEstouros = (despesa: Despesa) => {
    const [mes, em] = [mesDosEstouros(hoje), `${mesDosEstouros(hoje)}-25`]
    return emDia({ ...despesa, dataCompetencia: `${mes}-10`, dataVencimento: em, previstoPara: em }, hoje)
  }

  const daOficina = conta('estornada', 'oficina', 'Troca de pneus da viatura', 2_180_00, 6)
  // The payment exists only to be reversed: just estornos is kept, and the list below adds it to
  // the unpaid daOficina. The result is an approved expense, still open, with a returned transfer
  // in its history.
  const { estornos } = estornarPagamentos(
    pagaEm(daOficina, dia(-2)),
    atoDe(dia(-1), 'O banco devolveu a transferência'),
  )
  const exclusao = atoDe(dia(-1), 'Lançada em dobro')
  // The shares must add up to the expense they divide: 1,800.00 and 1,200.00 for the 3,000.00 of
  // rateada.
  const parte = (postoId: string, centavos: number) => ({
    categoriaId: 'cus-material',
    postoId,
    centroCustoId: null,
    centavos,
  })
  // Generated yesterday for payment today. Its value has to match the em-remessa expense,
  // 3,420.00, the only one it carries.
  const remessa = {
    nsa: 1,
    etiqueta: etiquetaDoPagamento(1, 1),
    arquivo: nomeDaRemessa(hoje, 1),
    geradaEm: naManhaDe(dia(-1)),
    dataPagamento: hoje,
    bancoCodigo: '341',
    bancoNome: 'Itaú',
    valorCentavos: 3_420_00,
    por: QUEM_FATURA.nome,
  }
  // The zeros passed to conta are placeholders that datasEValor overwrites, so previstoPara has to
  // be set again from the real due date. With the first instalment due 40 days ago, emDia pays
  // those already past and only approves the rest.
  const parcelas = parcelarDespesa({
    valorCentavos: 25_000_00,
    parcelas: 6,
    primeiroVencimento: dia(-40),
    dataCompetencia: dia(-50),
  }).map(({ parcela, totalParcelas, ...datasEValor }) => ({
    ...conta(`parcela-${parcela}`, 'radios', `Rádios comunicadores (${parcela}/${totalParcelas})`, 0, 0),
    ...datasEValor,
    ...daOperacao,
    previstoPara: datasEValor.dataVencimento,
    categoriaId: 'inv-bens',
  }))
  // These carry categoriaLegado and a plain supplier name, with no categoriaId and no reference
  // number.
  const antiga = (id: string, descricao: string, categoriaLegado: string, valorCentavos: number) =>
    lancada(`conta-${id}`, {
      descricao,
      categoriaLegado,
      valorCentavos,
      fornecedorNome: 'Chaveiro do Largo',
      empresaId: VIGILANCIA,
      dataCompetencia: dia(-4),
      dataVencimento: dia(12),
    })

  // Some entries depend on each other's numbers. excluida repeats the supplier, value and due date
  // of a-vencer, which is what makes it a double entry; parcial pays 1,800.00 of 4,800.00 and
  // leaves 3,000.00 open; adiada moves only previstoPara, so its due date stays at 6 days. na-fila
  // and recusada are deliberately left without approval.
  return [
    liberada('vencida', 'escola', 'Reciclagem de vigilantes', 3_960_00, -4),
    liberada('vence-hoje', 'eletricista', 'Reparo no quadro de luz da base', 640_00, 0),
    liberada('a-vencer', 'uniformes', 'Jaquetas impermeáveis', 4_275_50, 4),
    liberada('a-vencer-2', 'uniformes', 'Bordado dos uniformes novos', 812_40, 5),
    liberada('sem-chave', 'papelaria', 'Livros de ocorrência', 356_70, 6),
    { ...liberada('adiada', 'calcados', 'Coturnos', 2_890_00, 6), previstoPara: dia(12) },
    pagaEm(liberada('parcial', 'advocacia', 'Defesa em reclamação trabalhista', 4_800_00, 15), dia(-3), 1_800_00),
    { ...liberada('em-remessa', 'epi', 'Coletes e lanternas', 3_420_00, 2), remessa, remessasHistorico: [remessa] },
    aprovada(
      {
        ...conta('rateada', 'limpeza', 'Material de limpeza de dois postos', 3_000_00, 18),
        empresaId: SERVICOS,
        rateio: [parte('posto-01', 1_800_00), parte(POSTO_NO_PREJUIZO, 1_200_00)],
      },
      hoje,
    ),
    { ...conta('na-fila', 'clinica', 'Exames periódicos do semestre', 3_150_00, 9), ...daOperacao },
    {
      ...conta('recusada', 'locadora', 'Franquia de avaria', 2_500_00, 8),
      ...daOperacao,
      recusaDoPagamento: {
        porNome: QUEM_APROVA,
        porUid: 'demonstracao',
        em: naManhaDe(dia(-1)),
        motivo: 'Falta o laudo da avaria',
      },
    },
    aprovada({ ...daOficina, ...daOperacao, estornos }, hoje),
    {
      ...conta('excluida', 'uniformes', 'Jaquetas impermeáveis', 4_275_50, 4),
      status: 'Cancelada',
      canceladaEm: exclusao.em,
      canceladaPor: exclusao.por,
      exclusao: { ...exclusao, porUid: QUEM_FATURA.uid, statusAnterior: 'Pendente' },
    },
    aprovada(antiga('antiga-1', 'Cópias de chaves', 'Diversos', 185_00), hoje),
    aprovada(antiga('antiga-2', 'Notificação extrajudicial', 'Jurídico', 320_00), hoje),
    noMesDosEstouros({
      ...conta('avaria', 'eletricista', 'Conserto do portão avariado no cliente', 8_400_00, 0),
      empresaId: SERVICOS,
      postoId: POSTO_DA_AVARIA,
    }),
    noMesDosEstouros({
      ...conta('computadores', 'sistemas', 'Troca dos computadores da central', 4_900_00, 0),
      centroCustoId: centroDeExemplo('tecnologia'),
    }),
    ...parcelas.map(parcela => emDia(parcela, hoje)),
  ]
}
