/*
 * Lists people with an expired document, in red, a window of lines at a time. The list comes from
 * documentosVencidos, calculated over the dashboard's people for today. Documents about to expire
 * and people without a date appear only as counts in the footer, so they do not bring up the card
 * by themselves.
 */
import { ShieldAlert } from 'lucide-react'
import { useMemo } from 'react'
import { telaDoPrazo } from '@/cadastro/prazos/tiposDePrazo'
import { diasDeAvisoCnv } from '@/cadastro/regularidade/vigiaCnv'
import { pluralizar } from '@/data/texto/basico'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'
import { documentosVencidos } from './documentosVencidos'

export function CartaoDocumentosVencidos() {
  const { funcionarios, hoje, leitura } = usePainel()
  // An absent list becomes an empty one here because hooks must run on every render, before the
  // returns below.
  const { vencidos, vencendo, pessoasSemData } = useMemo(
    () => documentosVencidos(funcionarios ?? [], hoje),
    [funcionarios, hoje],
  )
  const janela = useJanelaDaLista(vencidos.length)
  // Checked before the empty list: without the people, zero expired would mean not read, and the
  // card would vanish as if there were nothing to report.
  if (!funcionarios) return <CartaoSemLeitura titulo="Documentos vencidos" icone={<ShieldAlert />} leitura={leitura} />
  // No expired document, no card, even when some are about to expire.
  if (!vencidos.length) return null
  return (
    <MolduraDoCartao
      titulo={pluralizar(vencidos.length, 'documento vencido', 'documentos vencidos')}
      icone={<ShieldAlert />}
      tom="ruim"
      rodape={[
        'Manter todos regulares é responsabilidade da empresa (Lei 14.967/2024, art. 46) — a sanção alcança também o contratante.',
        vencendo > 0 && `${pluralizar(vencendo, 'vence', 'vencem')} nos próximos ${diasDeAvisoCnv} dias`,
        pessoasSemData > 0 && `${pessoasSemData} sem a data cadastrada (o alarme não tem como tocar)`,
      ]
        .filter(Boolean)
        .join(' · ')}
      atalho={{ para: `/app/${telaDoPrazo('aso')}`, texto: 'abrir o quadro' }}
    >
      {vencidos.slice(janela.inicio, janela.fim).map(({ id, nome, documento }) => (
        <LinhaDoCartao key={id} tom="ruim">
          <b>{nome}</b> — {documento} <TextoApagado>vencido</TextoApagado>
        </LinhaDoCartao>
      ))}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
