import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import type { Cliente } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { agruparPor } from '@/data/empresa/agruparPor'
import { faturaCancelada } from '@/data/empresa/faturas'
import { contratoAteOEncerramento, type EncerramentoDeContrato } from './contratos/contratoSituacao'
import { faturasAvulsas } from './demonstracao/avulsas'
import { mesesAtras, naManhaDe } from './demonstracao/historia'
import { faturasMensais } from './demonstracao/mensais'
import type { Contrato, Fatura } from './tipos'

const NOTAS_ANTES_DO_SISTEMA = 2_000

function numeradas(faturas: readonly Fatura[]): Fatura[] {
  const emOrdem = faturas
    .filter(({ numeradaEm }) => numeradaEm)
    .sort((a, b) => a.dataEmissao!.localeCompare(b.dataEmissao!))
  return [...agruparPor(emOrdem, ({ empresaId }) => empresaId).values()].flatMap(daEmpresa =>
    daEmpresa.map((fatura, i) => ({ ...fatura, numero: String(i + 1) })),
  )
}

/** A empresa de serviços emitiu fora até o mês passado, que a Reinf ainda vai declarar, e nele esqueceu uma nota. */
function comAsNotasDeFora(faturas: readonly Fatura[], hoje: Dia): Fatura[] {
  const desteMes = mesesAtras(hoje, 0)
  const doPassado = mesesAtras(hoje, 1)
  const deTresAtras = mesesAtras(hoje, 3)
  const esquecida = faturas.find(
    ({ empresaId, dataEmissao, retencoes }) =>
      empresaId === SERVICOS && dataEmissao!.startsWith(doPassado) && retencoes?.creditoInssCentavos,
  )
  return faturas.map(fatura => {
    const { dataEmissao, empresaId, numero } = fatura
    const deFora = dataEmissao! < (empresaId === SERVICOS ? desteMes : deTresAtras)
    if (!deFora || fatura === esquecida || faturaCancelada(fatura)) return fatura
    const numeroNotaFiscal = String(NOTAS_ANTES_DO_SISTEMA + Number(numero))
    return { ...fatura, numeroNotaFiscal, serieNotaFiscal: '1', dataNotaFiscal: dataEmissao }
  })
}

function gerar(hoje: Dia, acervo: Acervo) {
  const encerramentos = agruparPor(
    acervo<EncerramentoDeContrato & { id: string }>('contratos_encerramentos'),
    ({ contratoId }) => contratoId,
  )
  const contratos = acervo<Contrato>('contratos').map(contrato =>
    contratoAteOEncerramento(contrato, encerramentos.get(contrato.id) ?? []),
  )
  const faturas = [...faturasMensais(hoje, contratos, acervo<Cliente>('clientes')), ...faturasAvulsas(hoje, contratos)]
  return [...comAsNotasDeFora(numeradas(faturas), hoje), ...faturas.filter(({ numeradaEm }) => !numeradaEm)].map(
    fatura => {
      const preenchidos = Object.entries(fatura).filter(([, valor]) => valor !== undefined)
      const criadoEm = new Date(naManhaDe(fatura.dataEmissao ?? `${mesesAtras(hoje, 0)}-01`))
      return documento('faturas', { ...Object.fromEntries(preenchidos), id: fatura.id, criadoEm })
    },
  )
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro', 'escalas', 'faturamento/fiscal', 'faturamento/contratos', 'financeiro/contas'],
  gerar,
}
