/*
 * Generates demonstration expenses that look like the old payroll posting of benefits. It takes
 * the earliest closed payroll of one company, groups its rows by posto and creates one expense for
 * each of the first three groups, pairing them by position with the three payment states. It has
 * to run after the payroll closing part, whose records it reads.
 */
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import { mesBr } from '@/data/calendario/textos'
import type { ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { agruparPor } from '@/data/empresa/agruparPor'
import { CATEGORIAS_DA_PONTE } from '@/financeiro/custoDaFolha/categorias'
import { idAntigoDaPonte } from '@/financeiro/custoDaFolha/ponteDaFolha'
import { ORIGEM_DA_PONTE } from '@/financeiro/despesa'
import { comAsLinhas } from '@/folha/calculo/registrosDaFolha'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS, type FolhaFechada } from '@/folha/folhaFechada'

/**
 * Indexed by the position of the posto. Each entry is a function because the paid and bank states
 * need the due date or the value of the row they go into.
 */
const DESTINOS = [
  () => ({ status: 'Pendente' }),
  (em: string, valorCentavos: number) => ({
    status: 'Pago',
    dataPagamento: em,
    valorPagoCentavos: valorCentavos,
    pagamentos: [{ em, valorCentavos }],
  }),
  (em: string) => ({ status: 'Pendente', remessa: { arquivo: 'PAG0001.REM', dataPagamento: em } }),
]

/** Três sobras do lançamento antigo, no primeiro mês fechado: uma em aberto, uma paga e uma no banco. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['folha/fechamento'],
  gerar(_, acervo) {
    // "YYYY-MM" compares as text in date order, so this keeps the earliest month. With no payroll
    // for the company the list stays empty and nothing is generated.
    const primeira = acervo<CabecalhoDaFolha>(FOLHA_COM_LINHAS.colecao)
      .filter(({ empresaId }) => empresaId === SERVICOS)
      .sort((a, b) => a.competencia.localeCompare(b.competencia))
      .slice(0, 1)
    const fechadas: FolhaFechada[] = comAsLinhas(primeira, acervo<never>(FOLHA_COM_LINHAS.linhas))
    return fechadas.flatMap(({ competencia, linhas, pagamentoEm }) => {
      // Rows without a posto are dropped here, which is what makes the later postoId! valid.
      const comVale = linhas.filter(({ postoId, r }) => postoId && r.custoVTEmpresa + r.custoVREmpresa > 0)
      const vencimento = pagamentoEm || `${competencia}-28`
      return [...agruparPor(comVale, ({ postoId }) => postoId!)]
        .slice(0, DESTINOS.length)
        .map(([postoId, equipe], i) => {
          // The same object feeds the fields and the id, so the two agree; the clean-up recognises
          // a row by rebuilding its id from these fields.
          const endereco = { competenciaFolha: competencia, postoId, categoriaId: CATEGORIAS_DA_PONTE.beneficios }
          const valorCentavos = equipe.reduce((soma, { r }) => soma + r.custoVTEmpresa + r.custoVREmpresa, 0)
          const dados = {
            ...endereco,
            valorCentavos,
            origem: ORIGEM_DA_PONTE,
            pessoas: equipe.length,
            descricao: `Folha — benefícios — ${equipe[0]!.postoNome} (${mesBr(competencia)})`,
            dataCompetencia: `${competencia}-01`,
            dataVencimento: vencimento,
            previstoPara: vencimento,
            ...DESTINOS[i]!(vencimento, valorCentavos),
          }
          return { colecao: 'despesas', id: idAntigoDaPonte(endereco), dados }
        })
    })
  },
}
