import { conferirChavePixDaEmpresa } from '@/cadastro/empresas/chavePixDaEmpresa'
import type { Empresa } from '@/cadastro/tipos'
import { dadosDeRecebimento } from '@/faturamento/cobrar/recebimento'
import type { ContaFinanceira } from '@/financeiro/contas/tipos'
import { type DadosDoPix, montarBrCodePix, problemaDoPix } from '@/financeiro/pix/pixBrCode'
import type { FaturaDeEvento } from '../tiposDaNoite'
import { saldoDaFaturaDeEvento } from './fatura'

/** O que a cobrança dos eventos guarda em `config/faturamento`; o resto do documento é do faturamento dos contratos. */
export interface FaturamentoEventosConfig {
  instrucoesPagamento?: string
  pixChave?: string
  pixNome?: string
  pixCidade?: string
  /** Para que empresa a chave foi digitada. */
  pixEmpresaId?: string | null
}

export interface RecebimentoDosEventos {
  pix: Pick<DadosDoPix, 'chave' | 'nome' | 'cidade'>
  origem: 'conta' | 'ficha' | 'reserva' | 'nenhuma'
  /** Por que a chave que há não serve a esta empresa. */
  recusa: string | null
}

/** A chave da conta que recebe, a da ficha da empresa ou, sem nenhuma, a de reserva que se digitou para ela. */
export function recebimentoDosEventos(
  empresa: Empresa | null,
  contas: readonly ContaFinanceira[],
  cobranca: FaturamentoEventosConfig | null | undefined,
): RecebimentoDosEventos {
  const { origem, chavePix, pixNome, pixCidade, motivo } = dadosDeRecebimento(empresa, contas)
  if (empresa && origem !== 'nenhuma')
    return {
      pix: { chave: chavePix, nome: pixNome, cidade: pixCidade },
      origem,
      recusa: chavePix ? null : motivo,
    }
  const chave = cobranca?.pixChave?.trim()
  if (!empresa || !chave || cobranca?.pixEmpresaId !== empresa.id) return { pix: {}, origem: 'nenhuma', recusa: null }
  const recusa = conferirChavePixDaEmpresa(chave, empresa)
  return {
    pix: {
      chave: recusa ? '' : chave,
      nome: cobranca.pixNome?.trim() || empresa.nome,
      cidade: cobranca.pixCidade?.trim() || empresa.pixCidade,
    },
    origem: 'reserva',
    recusa,
  }
}

/** Por que a fatura sai sem o código, se há uma chave; quem não tem nenhuma recebe de outro modo. */
export const porQueSaiSemPix = ({ pix, recusa }: Omit<RecebimentoDosEventos, 'origem'>): string | null =>
  recusa ?? (pix.chave ? problemaDoPix(pix) : null)

/** O copia e cola do que ainda falta pagar; nulo quando não há como, ou não há o que cobrar. */
export function pixDaFatura(fatura: FaturaDeEvento, { pix }: Pick<RecebimentoDosEventos, 'pix'>): string | null {
  const valorCentavos = saldoDaFaturaDeEvento(fatura)
  const dados = { ...pix, valorCentavos, identificador: fatura.numero }
  return valorCentavos > 0 && !problemaDoPix(dados) ? montarBrCodePix(dados) : null
}
