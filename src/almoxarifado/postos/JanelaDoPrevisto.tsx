/*
 * Edits the list of equipment a posto should have, working on a copy of the lines until the user
 * saves. `abrirEditor` takes the snapshot, the window keeps the edited lines in its own state, and
 * `salvar` hands both to `salvarPrevistoDoPosto`. Before writing, it checks that the posto on
 * screen is still the one the snapshot came from, then that the lines are valid. Material names
 * from the standard list and from the registered types feed both the suggestions and the save.
 */
import { useState } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { ListaRepetivel } from '@/data/ui/formulario/ListaRepetivel'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { BuscaComSugestoes } from '@/data/ui/listas/BuscaComSugestoes'
import type { Posto } from '@/escalas/tipos'
import { consumosPadrao } from '../bens/nomesDeTipo'
import { useTiposDeBem } from '../cadastrar/bem/useTiposDeBem'
import { CampoQuantidade } from '../itens/CampoQuantidade'
import {
  comOTipoEscrito,
  type EditorDoPrevisto,
  errosDoPrevisto,
  type LinhaDoEditor,
  OUTRO_POSTO,
  salvarPrevistoDoPosto,
} from './gravarPosto'
import { ehConsumoPrevisto } from './patrimonioPosto'

interface Props {
  /** O que está aberto na tela. */
  posto: Posto
  /**
   * The snapshot taken on opening. It stays the reference for telling whether something changed,
   * and it goes to the save together with the edited lines.
   */
  editor: EditorDoPrevisto
  aoFechar: () => void
}

/**
 * Each line is copied and gets its position as id, so three lines become "0", "1" and "2". A posto
 * with no `previstoBens` opens with an empty list.
 */
export const abrirEditor = ({ id, previstoBens = [] }: Posto): EditorDoPrevisto => ({
  postoId: id,
  linhas: previstoBens.map((linha, i) => ({ ...linha, id: `${i}` })),
})

/**
 * A random id cannot collide with the position ids given by `abrirEditor`. Ids must be unique
 * because errors are looked up by them, as in `quantidade:${linha.id}`.
 */
const novaLinha = (): LinhaDoEditor => ({ id: crypto.randomUUID(), categoria: '', quantidade: 1 })

/** Os equipamentos que o contrato manda ter no posto. */
export function JanelaDoPrevisto({ posto, editor, aoFechar }: Props) {
  const avisar = useToast()
  // Starts as the very same array as `editor.linhas`, because the window detects changes by
  // comparing references. Copying it here would mark the window as altered from the start.
  const [linhas, setLinhas] = useState(editor.linhas)
  const { nomes, consumo } = useTiposDeBem()
  const { gravar, gravando } = useGravacao({
    frase: erro => `Não consegui salvar o previsto: ${(erro instanceof Error && erro.message) || 'falha ao gravar'}`,
  })
  // `consumo` may have no value yet; the standard materials are offered even then.
  const materiais = [...consumosPadrao, ...(consumo ?? [])]
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoPrevisto(linhas, { consumo }))
  const sugestoes = [...nomes, ...materiais].map(nome => ({ id: nome, nome }))

  async function salvar() {
    // Voltar no navegador pode ter trocado o posto por baixo do editor.
    if (editor.postoId !== posto.id) {
      avisar(OUTRO_POSTO, 'error')
      // Closes without writing: the lines belong to the posto in `editor.postoId`, and saving them
      // here would mix two postos.
      return aoFechar()
    }
    if (cobrarErros()) return
    const feito = await gravar(async () => {
      // The materials join the known names here, just as they do in the suggestions, so the save
      // works with the same set of names the user could pick from.
      await salvarPrevistoDoPosto(editor, linhas, { nomes: [...nomes, ...materiais], consumo })
      return 'Previsto do posto salvo.'
    })
    // After a failed write the window stays open with the edited lines still in place.
    if (feito) aoFechar()
  }

  return (
    <Janela
      open
      title="Equipamentos previstos"
      subtitulo={posto.nome}
      alterada={linhas !== editor.linhas}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Salvar', gravando, aoClicar: salvar }}
    >
      <ListaRepetivel
        itens={linhas}
        mudar={setLinhas}
        novo={novaLinha}
        rotuloDeAdicionar="Acrescentar equipamento"
        vazio="O que o contrato manda ter neste posto: quatro rádios, um detector de metal…"
        titulo={({ categoria }, posicao) => categoria || `Equipamento ${posicao}`}
        campos={(linha, mudar) => (
          <>
            <CampoForm label="Tipo">
              <BuscaComSugestoes
                rotulo="Tipo"
                placeholder="Rádio HT, detector de metal…"
                classeDoCampo="campo"
                valor={linha.categoria}
                aoMudar={escrito => mudar(comOTipoEscrito(linha, escrito, editor, consumo))}
                itens={sugestoes}
              />
            </CampoForm>
            <CampoForm label="Quantos" error={erros[`quantidade:${linha.id}`]}>
              <CampoQuantidade valor={linha.quantidade} aoMudar={quantos => mudar({ quantidade: quantos ?? 0 })} />
            </CampoForm>
            {ehConsumoPrevisto(linha, consumo) && (
              <CampoForm label="Período" hint="Material que se gasta não conta como falta.">
                <Selecao
                  value={linha.periodo ?? 'mes'}
                  opcoes={{ mes: 'Por mês', entrega: 'Por entrega' }}
                  aoEscolher={escolhido => mudar({ periodo: escolhido })}
                />
              </CampoForm>
            )}
          </>
        )}
      />
    </Janela>
  )
}
