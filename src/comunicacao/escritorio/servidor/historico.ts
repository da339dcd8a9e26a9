/*
 * Adds one row to the connection history through the transaction or batch the caller passes in, so
 * it is saved together with the change it describes.
 */
import { novoId } from '@nuvem/comum/caminhos'
import type { Lote } from '@nuvem/servidor/banco'
import { agoraEmISO } from '@/data/calendario/fuso'
import type { AcoesDoConector } from '../../contratos'
import type { AcaoDaConexao, RegistroDaConexao, ResultadoDaAcao } from '../tipos'
import { lugarDe } from './lugares'

interface Feito {
  acao: AcaoDaConexao | keyof AcoesDoConector
  resultado?: ResultadoDaAcao
  detalhe?: string
  motivo?: string
}

/** Uma linha do histórico da conexão, que ninguém muda nem apaga. */
export function anotarNoHistorico(
  lote: Pick<Lote, 'criar'>,
  ambiente: string,
  quem: { uid: string; nome: string },
  { resultado = 'feito', ...feito }: Feito,
): void {
  // `resultado` is taken out of `feito` before the spread, so its default stands whenever the
  // caller leaves it out.
  const registro: Omit<RegistroDaConexao, 'id'> = {
    gestoresId: 'atual',
    em: agoraEmISO(),
    quemUid: quem.uid,
    quemNome: quem.nome,
    resultado,
    ...feito,
  }
  lote.criar(lugarDe(ambiente, 'wa_qr_log', novoId()), registro)
}
