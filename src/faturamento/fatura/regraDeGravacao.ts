/*
 * Decides whether a write to an invoice is a mere annotation. soAnotaNaFatura checks which fields
 * changed, has soMarcaACompensacao look inside the two withholding fields, and then hands both
 * versions to marcaMudaComoDeve with today's date. A write that touches anything else gives false,
 * and a mark that changes wrongly goes to recusarSe.
 */
import type { MudancaDeDocumento } from '@nuvem/comum/acesso'
import { recusarSe } from '@nuvem/comum/erros'
import { mudou, soMudou } from '@nuvem/comum/mudanca'
import type { DadosCrus } from '@nuvem/comum/valores'
import { hoje } from '@/data/calendario/fuso'
import { marcaMudaComoDeve } from '../creditos/marcaDeCompensado'
import type { Fatura } from '../tipos'

const DA_PAGINA = ['contestacao', 'anexoUrl', 'numeroNotaFiscal', 'serieNotaFiscal', 'dataNotaFiscal', 'atualizadoEm']
const COM_A_MARCA = ['retencoes', 'retencoesInformadas']
const DA_COMPENSACAO = [
  'creditoCompensadoEm',
  'compensacaoDesfeitaEm',
  'compensacaoDesfeitaPor',
  'compensacaoDesfeitaMotivo',
]

function soMarcaACompensacao(mudanca: MudancaDeDocumento, campo: string): boolean {
  const retencoes = (lado: DadosCrus | null) => (lado?.[campo] ?? null) as DadosCrus | null
  // soMudou compares the keys of a document, so each withholding object is presented as one, under
  // the same id, to take the comparison one level down.
  const dentro = { id: mudanca.id, antes: retencoes(mudanca.antes), depois: retencoes(mudanca.depois) }
  return !mudou(mudanca, campo) || soMudou(dentro, DA_COMPENSACAO)
}

/** Tudo o que muda a dívida é do servidor, que confere o mês, a alçada e o que já foi recebido. */
export function soAnotaNaFatura(mudanca: MudancaDeDocumento): boolean {
  // The outer soMudou lets both withholding fields change as a whole; the check inside them keeps
  // their amounts out. A new creditoCompensadoEm passes, a new totalRetidoCentavos gives false.
  const soAnota =
    soMudou(mudanca, [...DA_PAGINA, ...COM_A_MARCA]) && COM_A_MARCA.every(campo => soMarcaACompensacao(mudanca, campo))
  if (!soAnota) return false
  const [antes, depois] = [mudanca.antes, mudanca.depois] as unknown as [Fatura, Fatura]
  recusarSe(
    !marcaMudaComoDeve(antes, depois, hoje()) &&
      'O crédito desta retenção mudou entretanto, ou falta dizer porque se desfaz a compensação: abra a fatura de novo.',
  )
  return true
}
