/*
 * Shows today's clock-ins as a feed, with name, post, time and a mark for those outside the fence.
 * Punches and people come from useBatidasDoDia, post names from the panel's posts, and
 * entradasDoDia turns them into display rows. The rows are capped and then paged by the list
 * window, while the title counts the full set.
 */
import { DoorOpen } from 'lucide-react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { pluralizar } from '@/data/texto/basico'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDeTudoCerto, LinhaDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'
import { entradasDoDia } from '../../quadro/regras/entradasDoDia'
import { useBatidasDoDia } from './useBatidasDoDia'

const TITULO = 'Chegando agora'
const AUDITORIA = { para: '/app/ponto-auditoria', texto: 'abrir a auditoria do ponto' }
const LIMITE_DE_CHEGADAS = 50

export function CartaoChegandoAgora() {
  const { hoje, postos } = usePainel()
  const { batidas, pessoas, estado } = useBatidasDoDia()
  const postoDe = mapaPorId(postos ?? [])
  const entradas = entradasDoDia(batidas, hoje, {
    nomeDe: id => pessoas.get(id)?.nome,
    postoDe: id => postoDe.get(id)?.nome,
  })
  // The cap takes the front of the list, so it relies on entradasDoDia giving the latest entries
  // first. With 72 entries the title says 72 and the footer says the 50 most recent of 72.
  const aVista = entradas.slice(0, LIMITE_DE_CHEGADAS)
  const janela = useJanelaDaLista(aVista.length)
  if (estado.erro || estado.carregando)
    return <CartaoSemLeitura titulo={TITULO} icone={<DoorOpen />} leitura={estado} />
  // A day with no entries still gets a card with the audit link, instead of vanishing from the
  // panel.
  if (!entradas.length)
    return (
      <MolduraDoCartao titulo={TITULO} icone={<DoorOpen />} atalho={AUDITORIA}>
        <LinhaDeTudoCerto>Ninguém bateu entrada ainda hoje.</LinhaDeTudoCerto>
      </MolduraDoCartao>
    )
  // Counted over the full day and not the capped rows, so it can exceed the marks that can be
  // seen.
  const fora = entradas.filter(({ foraDaCerca }) => foraDaCerca).length
  return (
    <MolduraDoCartao
      titulo={`${TITULO} · ${pluralizar(entradas.length, 'entrada', 'entradas')} hoje`}
      icone={<DoorOpen />}
      rodape={[
        entradas.length > aVista.length
          ? `as ${aVista.length} mais recentes de ${entradas.length}`
          : 'a mais recente em cima',
        fora > 0 && `${pluralizar(fora, 'batida', 'batidas')} fora da cerca`,
        'fora da cerca registra e marca, nunca recusa',
      ]
        .filter(Boolean)
        .join(' · ')}
      atalho={AUDITORIA}
    >
      {aVista.slice(janela.inicio, janela.fim).map(({ id, nome, posto, hora, foraDaCerca }) => (
        <LinhaDoCartao key={id} tom={foraDaCerca ? 'atencao' : 'neutro'}>
          <b>{nome}</b>
          <TextoApagado>{posto && ` · ${posto}`} · </TextoApagado>
          <b>{hora}</b>
          {foraDaCerca && <TextoApagado> · fora da cerca</TextoApagado>}
        </LinhaDoCartao>
      ))}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
