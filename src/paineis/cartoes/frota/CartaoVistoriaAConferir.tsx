/*
 * Lists the vehicle inspections still waiting to be checked, the longest wait first, and
 * highlights those with damage. It joins two readings, the pending inspections and the vehicles,
 * because the vehicle tells which company an inspection belongs to and can supply a missing plate.
 * Both must be ready before anything is listed, and the card disappears when nothing is pending.
 */
import { onde } from '@nuvem/cliente/banco'
import { ClipboardCheck } from 'lucide-react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { contarPartes, lerVistoria, rotuloDoTipoDeVistoria } from '@/frota/regras/vistoria'
import { haQuantoTempo } from '@/ponto/aparelhos/tempo'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'
import { ABRIR_A_FROTA, useVeiculosConferidos } from './useFrotaAtiva'

const TITULO = 'Vistoria esperando conferência'

export function CartaoVistoriaAConferir() {
  const { agora, pertenceEmpresa } = usePainel()
  const lidas = useColecaoConferida('vistorias', onde('status', '==', 'Pendente'))
  const { veiculos, ...daFrota } = useVeiculosConferidos()
  // Merges both states, so a failure in the vehicles alone also stops the list; without them the
  // company filter would judge inspections by an unknown company.
  const leitura = estadoDasLeituras(lidas, daFrota)
  const carroDe = mapaPorId(veiculos)
  // The status is tested again on what lerVistoria returns, not just in the query. The sort
  // compares em as text, oldest first; an empty em is replaced by '9', which comes after dates
  // starting with 2, so undated inspections end up last.
  const pendentes = lidas.data
    .map(dados => lerVistoria(dados, dados.id))
    .filter(({ status, veiculoId }) => status === 'Pendente' && pertenceEmpresa(carroDe.get(veiculoId)?.empresaId))
    .map(({ id, placa, veiculoId, tipo, em, partes, partesPrevistas }) => ({
      id,
      placa: placa || carroDe.get(veiculoId)?.placa || 'sem placa',
      tipo: rotuloDoTipoDeVistoria[tipo] ?? tipo,
      em,
      avarias: contarPartes(partes, partesPrevistas).comAvaria,
    }))
    .sort((a, b) => Number((a.em || '9') > (b.em || '9')) - Number((a.em || '9') < (b.em || '9')))
  // Must stay above the returns below: the list length changes between renders, but the hook call
  // may not be skipped.
  const janela = useJanelaDaLista(pendentes.length)
  if (leitura.erro || leitura.carregando)
    return (
      <CartaoSemLeitura
        titulo={TITULO}
        icone={<ClipboardCheck />}
        leitura={leitura}
        motivo="não consegui ler as vistorias agora"
      />
    )
  if (!pendentes.length) return null
  // Counts inspections with damage, not damaged parts: one with 3 damaged parts and another with 1
  // give 2 here, while the rows show 3 and 1.
  const comAvaria = pendentes.filter(({ avarias }) => avarias > 0).length
  return (
    <MolduraDoCartao
      titulo={`${TITULO} · ${pendentes.length}`}
      icone={<ClipboardCheck />}
      tom={comAvaria ? 'atencao' : 'neutro'}
      rodape={`${comAvaria ? `${comAvaria} com avaria marcada · ` : ''}a que espera há mais tempo em cima · fotos e assinatura ficam na tela da frota`}
      atalho={ABRIR_A_FROTA}
    >
      {pendentes.slice(janela.inicio, janela.fim).map(({ id, placa, tipo, em, avarias }) => (
        <LinhaDoCartao key={id} tom={avarias ? 'atencao' : 'neutro'}>
          <b>{placa}</b>
          <TextoApagado>
            {' '}
            · {tipo}
            {em && ` · ${haQuantoTempo(em, agora)}`}
          </TextoApagado>
          {avarias > 0 && (
            <>
              {' '}
              · <b>com avaria ({avarias})</b>
            </>
          )}
        </LinhaDoCartao>
      ))}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
