import type { MudancaDeDocumento } from '@nuvem/comum/acesso'
import { mudou, naoMudou, soMudou } from '@nuvem/comum/mudanca'
import type { DadosCrus } from '@nuvem/comum/valores'
import { marcaMudaComoDeve } from '../creditos/marcaDeCompensado'
import type { Fatura } from '../tipos'
import { statusPeloSaldo } from './situacaoDaFatura'

const DA_PAGINA = ['contestacao', 'anexoUrl', 'numeroNotaFiscal', 'serieNotaFiscal', 'dataNotaFiscal', 'atualizadoEm']
const DA_COMPENSACAO = [
  'creditoCompensadoEm',
  'compensacaoDesfeitaEm',
  'compensacaoDesfeitaPor',
  'compensacaoDesfeitaMotivo',
]
const DA_QUITACAO = ['status', 'dataPagamento']

function soMarcaACompensacao(mudanca: MudancaDeDocumento): boolean {
  const retencoes = (lado: DadosCrus | null) => (lado?.retencoes ?? null) as DadosCrus | null
  const dentro = { id: mudanca.id, antes: retencoes(mudanca.antes), depois: retencoes(mudanca.depois) }
  return !mudou(mudanca, 'retencoes') || soMudou(dentro, DA_COMPENSACAO)
}

function relatoFecha({ retencoesInformadas: relato }: Fatura): boolean {
  if (!relato) return true
  if (!Array.isArray(relato.itens)) return false
  const soma = relato.itens.reduce((total, item) => total + item?.valorCentavos, 0)
  return soma === relato.totalRetidoCentavos && relato.liquidoCentavos === relato.brutoCentavos - soma
}

/** O que o cliente diz ter retido pode quitar ou reabrir a fatura, mas só como a conta mandar. */
function quitacaoSegueORelato(mudanca: MudancaDeDocumento): boolean {
  if (!mudou(mudanca, 'retencoesInformadas')) return naoMudou(mudanca, DA_QUITACAO)
  const [antes, depois] = [mudanca.antes, mudanca.depois] as unknown as [Fatura, Fatura]
  if (!relatoFecha(depois)) return false
  if (!mudou(mudanca, 'status')) return !mudou(mudanca, 'dataPagamento')
  return depois.status === statusPeloSaldo({ ...depois, status: antes.status, dataPagamento: antes.dataPagamento })
}

/** Criar, mudar valor, receber e cancelar são do servidor, que confere o mês e a alçada. */
export const soAnotaNaFatura = (mudanca: MudancaDeDocumento): boolean =>
  soMudou(mudanca, [...DA_PAGINA, ...DA_QUITACAO, 'retencoes', 'retencoesInformadas']) &&
  soMarcaACompensacao(mudanca) &&
  marcaMudaComoDeve(mudanca.antes as unknown as Fatura, mudanca.depois as unknown as Fatura) &&
  quitacaoSegueORelato(mudanca)
