/*
 * Builds demonstration data for one finished import, derived from payslips that the demonstration
 * already holds. The first payslip sets the company, the author and the reference month, and the
 * import covers the month before it. Each chosen payslip is rewritten as an imported one, and a
 * single import record then sums them up under the same import id. The payslip part has to run
 * first, since without its output nothing is generated here.
 */
import { createHash } from 'node:crypto'
import { Instante } from '@nuvem/comum/valores'
import { mesAnterior } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { jsonCanonico } from '../assinaturas'
import { COLECAO_CONTRACHEQUES, type Contracheque, idDoContracheque } from '../contracheque'
import type { DocumentoDePagamento } from '../documento'
import { COLECAO_IMPORTACOES, COLECAO_IMPORTADOS, type ContrachequeImportado, type ImportacaoGuardada } from './tipos'

const PESSOAS = 12

/** O mês anterior ao primeiro que se fechou aqui veio do programa antigo, e ainda está por publicar. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['folha/contracheques'],
  gerar(_, acervo) {
    const todos = acervo<Contracheque>(COLECAO_CONTRACHEQUES)
    const [primeiro] = todos
    if (!primeiro) return []
    const { empresaId, publicadoPor: importadoPor } = primeiro
    const competencia = mesAnterior(primeiro.competencia)
    // For 2026-10 this gives "20261010140000-exempl": fourteen digits, a hyphen and six
    // characters, the shape novoIdDaImportacao produces, and the digits agree with the time in the
    // stamp below.
    const importacaoId = `${primeiro.competencia.replace('-', '')}10140000-exempl`
    const carimbo = { importadoPor, importadoEm: Instante.deMillis(Date.parse(`${primeiro.competencia}-10T14:00:00Z`)) }
    const daFolha = { empresaId, tipo: 'mensal', tipoDaImportacao: 'mensal', ...carimbo } as const
    const arquivo = `contracheques-${competencia}.xlsx`

    function importado({ funcionarioId, documento: pago }: Contracheque): ContrachequeImportado {
      // The workplace is taken out of the person and comes back as the department.
      const { posto, ...pessoa } = pago.pessoa
      // Lines lose their calculation notes and the messages are emptied, while amounts and totals
      // stay those of the source payslip.
      const antigo: DocumentoDePagamento = {
        ...pago,
        competencia,
        origem: 'importado',
        mensagens: [],
        pessoa: { ...pessoa, departamento: posto ?? null },
        verbas: pago.verbas.map(({ comoFoiCalculado: _, ...verba }) => verba),
        pagamento: { data: `${primeiro!.competencia}-05`, forma: 'deposito' },
      }
      // The hash covers the rewritten document, so any change to it has to happen before this
      // point. The id uses the earlier month, which keeps it apart from the source payslip's.
      return {
        ...daFolha,
        funcionarioId,
        competencia,
        importacaoId,
        arquivo,
        documento: antigo,
        versao: 1,
        anteriores: [],
        retirado: false,
        retiradoEm: null,
        retiradoPor: null,
        id: idDoContracheque(empresaId, competencia, 'mensal', funcionarioId),
        ano: Number(competencia.slice(0, 4)),
        hash: createHash('sha256').update(jsonCanonico(antigo)).digest('hex'),
      }
    }

    // Dates are compared as text with a month: "2026-08-31" sorts before "2026-09", but
    // "2026-09-01" sorts after it. Only people admitted before the imported month stay, plus those
    // with no admission date, and the cut to PESSOAS comes after the filters.
    const importados = todos
      .filter(outro => outro.empresaId === empresaId && outro.competencia === primeiro.competencia)
      .filter(outro => (outro.documento.pessoa.admissao ?? '') < competencia)
      .slice(0, PESSOAS)
      .map(importado)
    // Everyone here is new and ready, so three counters of the summary share this number and the
    // others are zero.
    const quantos = importados.length
    const registro: ImportacaoGuardada = {
      ...daFolha,
      id: importacaoId,
      competencias: [competencia],
      empresas: [empresaId],
      arquivos: [arquivo],
      resumo: {
        pessoas: quantos,
        prontos: quantos,
        comAviso: 0,
        foraDoArquivo: 0,
        naoFecham: 0,
        novos: quantos,
        iguais: 0,
        mudaram: 0,
        soIdentificacao: 0,
      },
      pessoas: importados.map(({ id, documento: { pessoa } }) => ({ id, nome: pessoa.nome, acao: 'novo' })),
      foraDoArquivo: [],
      retirados: [],
    }
    return [...importados.map(um => documento(COLECAO_IMPORTADOS, um)), documento(COLECAO_IMPORTACOES, registro)]
  },
}
