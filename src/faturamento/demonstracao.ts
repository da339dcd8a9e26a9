import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import type { Cliente } from '@/cadastro/tipos'
import { type Dia, mesAnterior, proximaCompetencia, somarMeses } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { cnpjValido } from '@/data/texto/documento'
import { aplicarAliquota } from '@/data/texto/numeros'
import type { Contrato, Fatura, RetencoesDaFatura } from './tipos'

const INSS_PCT = 11

function comInssRetido(brutoCentavos: number): RetencoesDaFatura {
  const valorCentavos = aplicarAliquota(brutoCentavos, INSS_PCT * 10_000, 'trunca')!
  return {
    brutoCentavos,
    totalRetidoCentavos: valorCentavos,
    liquidoCentavos: brutoCentavos - valorCentavos,
    creditoInssCentavos: valorCentavos,
    itens: [{ id: 'inss', rotulo: 'INSS', pct: INSS_PCT, baseCentavos: brutoCentavos, valorCentavos }],
  }
}

function faturaDeExemplo(contrato: Contrato, n: number, dataEmissao: Dia, valorCentavos: number): Fatura {
  const mes = dataEmissao.slice(0, 7)
  return {
    id: `fatura-${n}`,
    numero: String(n),
    status: 'Emitida',
    clienteId: contrato.clienteId,
    empresaId: contrato.empresaId,
    contratoId: contrato.id,
    descricao: contrato.descricao,
    competencia: mesAnterior(mes),
    dataEmissao,
    dataVencimento: `${proximaCompetencia(mes)}-05`,
    valorCentavos,
    retencoes: comInssRetido(valorCentavos),
  }
}

/** Três clientes com INSS retido nos dois últimos meses; no mais recente, uma fatura ainda sem nota. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro', 'escalas', 'faturamento/fiscal'],
  gerar(hoje, acervo) {
    const comCnpj = new Set(acervo<Cliente>('clientes').flatMap(({ id, cnpj }) => (cnpjValido(cnpj) ? id : [])))
    const contratos = acervo<Contrato>('contratos')
    const daEmpresa = contratos.filter(
      um => um.empresaId === SERVICOS && um.valorMensalCentavos && comCnpj.has(um.clienteId),
    )
    const faturados = [...new Map(daEmpresa.map(um => [um.clienteId, um])).values()].slice(0, 3)
    const diaDe = (meses: number, dia: number) => `${somarMeses(hoje, meses).slice(0, 7)}-0${dia}`
    const comNota = [-2, -1]
      .flatMap(meses => faturados.map((contrato, i) => ({ contrato, dia: diaDe(meses, i + 2) })))
      .map(({ contrato, dia }, i) => ({
        ...faturaDeExemplo(contrato, 101 + i, dia, contrato.valorMensalCentavos!),
        numeroNotaFiscal: String(2041 + i),
        serieNotaFiscal: '1',
        dataNotaFiscal: dia,
      }))
    const semNota = faturados.slice(0, 1).map(contrato => faturaDeExemplo(contrato, 107, diaDe(-1, 9), 386_000))
    return [
      ...contratos.map(({ id, empresaId }) =>
        documento('contratos', { id, fiscal: { servicoId: empresaId === SERVICOS ? 'limpeza' : 'vigilancia' } }),
      ),
      ...[...comNota, ...semNota].map(fatura => documento('faturas', fatura)),
    ]
  },
}
