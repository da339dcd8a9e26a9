/*
 * Turns one person's line of a complementary payroll into the payslip document. Amounts come from
 * the line, already calculated; only the salary part and the total of deductions are summed here.
 * The header gives month, number, reason and payment date, and the employee record only identifies
 * the person: without it the name comes from the line, and registration, job and admission stay
 * null.
 */
import { mesBr } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import type { FichaDoContracheque } from '../contracheques/contrachequeDoMes'
import { type DocumentoDePagamento, type EmpresaDoContracheque, mascararCpf } from '../contracheques/documento'
import { ehSalario } from './linhaDaComplementar'
import type { CabecalhoDaComplementar, LinhaDaComplementar } from './tipos'

interface Pedido {
  doc: CabecalhoDaComplementar
  linha: LinhaDaComplementar
  empresa: EmpresaDoContracheque
  ficha: FichaDoContracheque | null
}

export function contrachequeDaComplementar({ doc, linha, empresa, ficha }: Pedido): DocumentoDePagamento {
  const { brutoCentavos, inssCentavos, irrfCentavos, irrfComo } = linha
  const mes = mesBr(doc.competencia)
  // Only the items that pass ehSalario enter the bases, while totalProventos keeps the whole
  // gross. With 200000 of earlier INSS base and 9000 of salary here, baseInss is 209000 and
  // baseFgts 9000.
  const salario = somaDe(linha.verbas.filter(ehSalario), ({ valorCentavos }) => valorCentavos)
  const ganhos = linha.verbas.map(({ rotulo, valorCentavos, motivo }) => ({
    descricao: rotulo,
    referencia: mes,
    provento: valorCentavos,
    comoFoiCalculado: motivo || null,
  }))
  // A zero deduction is dropped from the items below, but irrfComo still appears among the
  // messages.
  const descontos = [
    { descricao: `INSS sobre a diferença (competência ${mes})`, desconto: inssCentavos },
    { descricao: 'IRRF (mês do pagamento)', desconto: irrfCentavos, comoFoiCalculado: irrfComo },
  ]
  return {
    tipo: 'complementar',
    origem: 'congelado',
    competencia: doc.competencia,
    titulo: `Folha complementar nº ${doc.numero} — competência ${mes}`,
    empresa,
    pessoa: {
      nome: ficha?.nome || linha.funcionarioNome,
      matricula: ficha?.matricula || null,
      cargo: ficha?.cargo || null,
      admissao: ficha?.admissao || null,
      cpf: mascararCpf(ficha?.cpf),
    },
    verbas: [...ganhos, ...descontos.filter(({ desconto }) => desconto > 0)],
    totalProventos: brutoCentavos,
    totalDescontos: inssCentavos + irrfCentavos,
    liquido: linha.liquidoCentavos,
    bases: {
      baseInss: linha.baseInssAntesCentavos + salario,
      baseFgts: salario,
      fgtsMes: linha.fgtsCentavos,
      baseIrrf: linha.baseIrrfCentavos,
    },
    mensagens: [`Complementa a folha de ${mes}, já paga. Motivo: ${doc.motivo}`, irrfComo],
    pagamento: { data: doc.pagamentoEm },
  }
}
