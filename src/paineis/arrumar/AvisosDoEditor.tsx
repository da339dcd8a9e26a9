import { dataHoraBrAs } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import type { EditorDoPainel } from './useEditorDoPainel'

/** O que aconteceu com o painel fora desta tela, e o que se pode fazer. */
export const AvisosDoEditor = ({ editor }: { editor: EditorDoPainel }) => (
  <>
    {editor.conflito && (
      <Aviso
        papel="alert"
        acoes={
          <>
            <Botao variante="escritorio" onClick={editor.manterAMinha}>
              Continuar com o que mudei
            </Botao>
            <Botao variante="escritorio" onClick={editor.descartar}>
              Ficar com o novo
            </Botao>
          </>
        }
      >
        Outra pessoa salvou este painel enquanto você o arrumava. O que só ela mudou fica como está.
      </Aviso>
    )}
    {editor.recuperavel && (
      <Aviso
        gravidade="info"
        papel="status"
        acoes={
          <>
            <Botao variante="escritorio" onClick={editor.recuperar}>
              Recuperar
            </Botao>
            <Botao variante="escritorio" onClick={editor.esquecer}>
              Esquecer
            </Botao>
          </>
        }
      >
        Você arrumou este painel em {dataHoraBrAs(editor.recuperavel.em)} e não salvou.
      </Aviso>
    )}
    {editor.orfas.length > 0 && (
      <Aviso
        gravidade="info"
        acoes={
          <Botao variante="escritorio" onClick={editor.limparOrfas}>
            Limpar
          </Botao>
        }
      >
        {pluralizar(editor.orfas.length, 'escolha guardada é', 'escolhas guardadas são')} de cartões que já não existem.
      </Aviso>
    )}
  </>
)
