/*
 * Chooses what the TV layout route shows: a notice on narrow windows, a placeholder or an error
 * while there is no config to edit, or else the editor itself. The config and the visual identity
 * are read here and handed down, with the identity fields renamed into the single object the
 * editor takes.
 */
import { Monitor } from 'lucide-react'
import { Link } from 'react-router'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { useTelaLarga } from '../../arrumar/useTelaLarga'
import { useConfigDoPainel } from '../../quadro/useConfigDoPainel'
import { EditorDaTv } from './EditorDaTv'

const LARGURA_DO_EDITOR_PX = 1024

export function LayoutDaTvPage() {
  const { config, carregando, erro } = useConfigDoPainel()
  const { nomeExibicao, logoDataUrl, corPrimaria } = useIdentidadeVisual()
  // All hooks, this one included, run before the first return, so their order stays the same when
  // the window crosses 1024 px.
  if (!useTelaLarga(LARGURA_DO_EDITOR_PX))
    return (
      <Vazio
        icone={<Monitor />}
        titulo="O editor da TV é feito para o computador"
        dica="Ele mostra a parede inteira em tamanho real e se monta com o mouse. Abra esta tela num computador — no celular, dá para ver a TV pronta."
        acao={
          <Link to="/tv" className="font-medium text-marca-700 hover:underline">
            Ver a TV
          </Link>
        }
      />
    )
  // A read error takes over the page only when there is no config. If one has already arrived, the
  // editor stays mounted with it.
  if (carregando || (erro && !config))
    return (
      <Pagina>
        {erro ? (
          <Aviso gravidade="impede" papel="alert">
            Não consegui ler as televisões: {erro}
          </Aviso>
        ) : (
          <Esqueleto linhas={6} altura="h-16" />
        )}
      </Pagina>
    )
  return <EditorDaTv config={config} marca={{ nome: nomeExibicao, logo: logoDataUrl, cor: corPrimaria }} />
}
