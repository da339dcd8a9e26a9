/*
 * Generates the demonstration's invoices, monthly and one-off, along with example PDFs for the
 * client who signs in. The steps depend on each other: contracts are cut at their closing before
 * invoices come out of them, numbering needs the full set, and the fiscal note numbers are built
 * from the invoice numbers.
 */
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import type { Cliente } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { pdfDeExemplo } from '@/data/demonstracao/pdf'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { agruparPor } from '@/data/empresa/agruparPor'
import { faturaCancelada, faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { contratoAteOEncerramento, type EncerramentoDeContrato } from './contratos/contratoSituacao'
import { faturasAvulsas } from './demonstracao/avulsas'
import { mesesAtras, naManhaDe } from './demonstracao/historia'
import { faturasMensais } from './demonstracao/mensais'
import type { Contrato, Fatura } from './tipos'

const NOTAS_ANTES_DO_SISTEMA = 2_000
const COM_SEGUNDA_VIA = 6

function numeradas(faturas: readonly Fatura[]): Fatura[] {
  // Sorts a copy by emission, so each company counts from 1 in date order. The result comes out
  // grouped by company, no longer in one overall date order.
  const emOrdem = faturas.toSorted((a, b) => a.dataEmissao!.localeCompare(b.dataEmissao!))
  return [...agruparPor(emOrdem, ({ empresaId }) => empresaId).values()].flatMap(daEmpresa =>
    daEmpresa.map((fatura, i) => ({ ...fatura, numero: String(i + 1) })),
  )
}

/** A empresa de serviços emitiu fora até o mês passado, que a Reinf ainda vai declarar, e nele esqueceu uma nota. */
function comAsNotasDeFora(faturas: readonly Fatura[], hoje: Dia): Fatura[] {
  const desteMes = mesesAtras(hoje, 0)
  const doPassado = mesesAtras(hoje, 1)
  const deTresAtras = mesesAtras(hoje, 3)
  // Picks one invoice from last month with INSS withheld and leaves it without a note. If none
  // fits, this is undefined and no invoice is spared.
  const esquecida = faturas.find(
    ({ empresaId, dataEmissao, retencoes }) =>
      empresaId === SERVICOS && dataEmissao!.startsWith(doPassado) && retencoes?.creditoInssCentavos,
  )
  return faturas.map(fatura => {
    const { dataEmissao, empresaId, numero } = fatura
    // The dates are compared as text against the start of a month. The services company has notes
    // up to the end of last month, the others up to an earlier cut.
    const deFora = dataEmissao! < (empresaId === SERVICOS ? desteMes : deTresAtras)
    if (!deFora || fatura === esquecida || faturaCancelada(fatura)) return fatura
    // Invoice 7 gets note 2007, so numeradas has to run first.
    const numeroNotaFiscal = String(NOTAS_ANTES_DO_SISTEMA + Number(numero))
    return { ...fatura, numeroNotaFiscal, serieNotaFiscal: '1', dataNotaFiscal: dataEmissao }
  })
}

/** As últimas de quem entra na demonstração como cliente. */
function segundasVias(faturas: readonly Fatura[], ambiente: string) {
  // Filtering creates a new array, so the sort leaves the caller's list alone. The latest due
  // dates come first and at most six remain.
  const ultimas = faturas
    .filter(faturaEmitidaOuPaga)
    .sort((a, b) => b.dataVencimento!.localeCompare(a.dataVencimento!))
    .slice(0, COM_SEGUNDA_VIA)
  // Each entry carries just the invoice id and a file; the full invoice goes out as its own
  // document.
  return ultimas.map(({ id, numero, descricao = '', valorCentavos, dataVencimento }) => ({
    ...documento('faturas', { id }),
    arquivo: {
      caminho: `orgs/${ambiente}/financeiro/faturas/${id}/nota-e-boleto.pdf`,
      bytes: pdfDeExemplo([
        `Fatura ${numero}`,
        descricao,
        `${formatarCentavos(valorCentavos)}, vencimento em ${diaBr(dataVencimento)}`,
        'Documento de exemplo, sem valor.',
      ]),
      campo: 'anexoUrl',
    },
  }))
}

function gerar(hoje: Dia, acervo: Acervo, ambiente: string) {
  const encerramentos = agruparPor(
    acervo<EncerramentoDeContrato & { id: string }>('contratos_encerramentos'),
    ({ contratoId }) => contratoId,
  )
  const contratos = acervo<Contrato>('contratos').map(contrato =>
    contratoAteOEncerramento(contrato, encerramentos.get(contrato.id) ?? []),
  )
  const clientes = acervo<Cliente>('clientes')
  // The search is by the start of the name, and the demonstration needs this client: without a
  // match, reading the id throws.
  const queEntra = clientes.find(({ nome }) => nome.startsWith(QUEM_ENTRA.cliente.nome))!.id
  const faturas = comAsNotasDeFora(
    numeradas([...faturasMensais(hoje, contratos, clientes), ...faturasAvulsas(hoje, contratos, queEntra)]),
    hoje,
  )
  return [
    ...faturas.map(fatura => {
      // Fields set to undefined are dropped, so the document has just what was filled in.
      const preenchidos = Object.entries(fatura).filter(([, valor]) => valor !== undefined)
      // The creation time follows the emission date, so that old invoices do not look as if they
      // were created today.
      const criadoEm = new Date(naManhaDe(fatura.dataEmissao!))
      return documento('faturas', { ...Object.fromEntries(preenchidos), id: fatura.id, criadoEm })
    }),
    ...segundasVias(
      faturas.filter(({ clienteId }) => clienteId === queEntra),
      ambiente,
    ),
  ]
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro', 'escalas', 'faturamento/fiscal', 'faturamento/contratos', 'financeiro/contas'],
  gerar,
}
