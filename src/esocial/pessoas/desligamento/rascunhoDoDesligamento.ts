/*
 * Builds the drafts of the termination event from two sources: a confirmed severance statement or
 * a transfer between companies. Both go through one helper that adds the person's link, reference,
 * label and month, while each source brings its own facts. The severance path also builds the
 * payment, with rubrics and company data taken as of the last day.
 */
import { marcadoPara } from '@/cadastro/esocial/situacoes'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { naData } from '@/data/passado/passado'
import { limparDocumento } from '@/data/texto/documento'
import { vencimentoDaRescisao } from '@/folha/rescisao/rescisaoConfirmada'
import type { EntradaDaRescisao } from '@/folha/rescisao/termo'
import { referenciaDaPessoa } from '../../admissao/contrato'
import { type LinhaDeTabelaDoEsocial, lotacoesDaEmpresa } from '../../empregador/lotacao'
import type { Rascunho } from '../../eventos/servidor/tipoDeEvento'
import type { TermoDeRescisao } from '../../eventos/termoDeRescisaoCongelado'
import { leitorDasRubricas } from '../../mes/rubricasDoPeriodo'
import type { TransferenciaEntreEmpresas } from '../transferencia/transferencia'
import {
  dadosDoTermo,
  type EntradaDoDesligamento,
  itensDaRescisao,
  MOTIVO_DA_TRANSFERENCIA,
  primeiroDiaDeEnvio,
} from './desligamento'
import { type VinculoDoEvento, vinculoDaFicha } from './identificacao'

/**
 * The link fields are left out of the type because the helper takes them from the person's record.
 */
type DoFato = Omit<EntradaDoDesligamento, keyof VinculoDoEvento>

/**
 * The key is the person plus the transfer, or the person plus the day when there is no transfer. A
 * person p1 leaving on 2024-03-15 gives p1_2024-03-15 and the month 2024-03.
 */
const rascunho = (ficha: Funcionario, empresaId: string, fato: DoFato): Rascunho<EntradaDoDesligamento> => ({
  fato: `${ficha.id}_${fato.transferenciaId ?? fato.dtDeslig}`,
  entrada: { ...vinculoDaFicha(ficha, empresaId), ...fato },
  referencia: referenciaDaPessoa(ficha),
  rotulo: ficha.nome,
  competencia: fato.dtDeslig.slice(0, 7),
})

export function rascunhoDaRescisao(
  ficha: Funcionario,
  empresa: Empresa,
  termo: TermoDeRescisao<EntradaDaRescisao>,
  tabelas: readonly LinhaDeTabelaDoEsocial[],
  hoje: string,
): Rascunho<EntradaDoDesligamento> {
  const { dataDesligamento: dia, verbas, liquidoCentavos, pagamentoEm } = termo
  // Rubrics and lotações share one list; only the former can price the statement's lines.
  const rubricas = tabelas.filter((linha): linha is RubricaDaEmpresa => linha.tipo !== 'lotacao')
  // The reader is bound to the month of the exit and to the moment the statement was frozen, so
  // later rubric changes have those two points to be weighed against.
  const rubricaDe = leitorDasRubricas(rubricas, empresa.id)({ perApur: dia.slice(0, 7), fechadaEm: termo.congeladoEm })
  // The identifier comes from the day, so 2024-03-15 gives RESC20240315 each time the draft is
  // redone. The first lotação is taken without a check, so the company must have at least one. The
  // flag concomitante is left out, not set to false, when the classification on that day is
  // another.
  const pagamento = {
    ideDmDev: `RESC${dia.replaceAll('-', '')}`,
    dtPgto: vencimentoDaRescisao(dia, pagamentoEm).vencimento,
    liquidoCentavos,
    itens: itensDaRescisao(verbas, verba => rubricaDe({ verba })),
    cnpjEstab: limparDocumento(empresa.cnpj),
    codLotacao: lotacoesDaEmpresa(empresa, tabelas)[0]!.codigo,
    ...(naData(empresa, dia).esocial?.classTrib === '03' && { concomitante: true }),
  }
  // The sending mark is spread last, worked out from the first day of sending and today.
  return {
    ...rascunho(ficha, empresa.id, { ...dadosDoTermo(termo), pagamento }),
    origem: { tipo: termo.tipo },
    ...marcadoPara(primeiroDiaDeEnvio(dia), hoje),
  }
}

/**
 * Carries no payment: the exit closes the link at the origin company and names the successor by
 * its CNPJ. The day is the last one worked at the origin, and the transfer id keys the draft.
 */
export const rascunhoDaSaidaPorTransferencia = (
  ficha: Funcionario,
  { id, empresaOrigemId, ultimoDiaNaOrigem }: TransferenciaEntreEmpresas,
  destino: Empresa,
): Rascunho<EntradaDoDesligamento> =>
  rascunho(ficha, empresaOrigemId, {
    mtvDeslig: MOTIVO_DA_TRANSFERENCIA,
    dtDeslig: ultimoDiaNaOrigem,
    transferenciaId: id,
    cnpjSucessor: limparDocumento(destino.cnpj),
  })
