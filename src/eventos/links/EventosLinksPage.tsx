/*
 * Page that gathers the public event links and the app downloads. It reads one configuration
 * document and hands it to the links panel, already open, inside the downloads page.
 */
import { useDoc } from '@/data/leituras/ganchos'
import { CentralDeDownloads } from '@/ponto/aparelhos/downloads/CentralDeDownloads'
import { useAuth } from '@/sessao/contexto'
import type { LinksDosEventos } from './conjuntoDeLinks'
import { PainelDosLinksPublicos } from './PainelDosLinksPublicos'
import { cuidaDosLinks } from './quemCuida'

/** Os endereços que se distribuem a quem trabalha nos eventos, e os aplicativos da porta e da coordenação. */
export function EventosLinksPage() {
  const { ator } = useAuth()
  // Loading and error go down separately, so the panel can tell "not read yet" from "no links".
  const { data, carregando, erro } = useDoc('config', 'eventos_links')
  return (
    <CentralDeDownloads
      titulo="Links de eventos"
      subtitulo="O cadastro de quem trabalha por evento e os aplicativos da noite"
      grupos={['Eventos', 'Aparelhos']}
    >
      <PainelDosLinksPublicos
        config={data as LinksDosEventos | null}
        carregado={!carregando}
        erro={erro}
        podeGerir={!!ator && cuidaDosLinks(ator)}
        comecaAberto
      />
    </CentralDeDownloads>
  )
}
