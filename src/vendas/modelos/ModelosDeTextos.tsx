/*
 * Lists the text models and, under the list, edits the one that is open. The list comes from the
 * saved models while the form works on the draft in emEdicao, so typing does not alter the cards
 * until a save. Opening, changing, saving and closing all go through emEdicao; only deletion is
 * done here, and it then tells emEdicao to forget the deleted model. The model's texts are written
 * over the company's layer, which the panel receives as the one below.
 */
import { Plus } from 'lucide-react'
import { deleteItem } from '@/data/gravacao/itens'
import { compararTexto, juntarClasses, pluralizar } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { motivoDoErro } from '@/sessao/erros/frases'
import { type CamadaDeTextos, type ModeloDeTextos, tamanhoDaCamada } from '../propostas/camadas'
import { COLECAO_DOS_TEXTOS, problemaNoNome } from './salvarTextos'
import { PainelDosTextos } from './textos/PainelDosTextos'
import type { TextosEmEdicao } from './useTextosEmEdicao'

/**
 * Sums up a card from the size of the model's layer. The hidden sections are mentioned only when
 * there are some; with ocultos at 0 the sentence ends after the texts.
 */
function oQueMuda(modelo: ModeloDeTextos): string {
  const { textos, ocultos } = tamanhoDaCamada(modelo)
  const esconde = ocultos ? ` · esconde ${pluralizar(ocultos, 'seção', 'seções')}` : ''
  return `Muda ${pluralizar(textos, 'texto', 'textos')}${esconde}`
}

interface Props {
  emEdicao: TextosEmEdicao
  /** Sobre o que os modelos se escrevem. */
  daEmpresa: CamadaDeTextos
  /**
   * The example proposal's values, passed on untouched to the text panel.
   */
  valores: Readonly<Record<string, string>>
  /**
   * Each permission shows its own buttons: editar the edit one, criar both the new and the
   * duplicate ones, apagar the delete one.
   */
  pode: { editar: boolean; criar: boolean; apagar: boolean }
}

export function ModelosDeTextos({ emEdicao, daEmpresa, valores, pode }: Props) {
  // modelos are the saved ones and modelo is the open draft, or null when none is open. A draft
  // with id null has never been saved, which is why its save button works even before any change,
  // while a saved model needs modeloMudou. abrirModelo takes nothing for a new model, a model to
  // edit it, and a model plus true to duplicate it.
  const { modelos, modelo, modeloMudou, abrirModelo } = emEdicao
  // Joins what failed to the reason, so a failed deletion reads "Não consegui apagar: " followed
  // by the reason and a full stop.
  const { gravar, gravando } = useGravacao({ frase: (erro, oQue) => `${oQue}: ${motivoDoErro(erro)}.` })

  // The name is checked against the saved models each time this function runs; with no model open
  // there is nothing to check. The save button calls cobrarErros first, and a truthy answer stops
  // the click before salvarModelo.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({ nome: modelo && problemaNoNome(modelo, modelos) }))

  // Asks before deleting, showing the description and the last author only when the model has
  // them. The card passes the saved model, so the question shows the stored name and not one being
  // typed in the form.
  async function apagar({ id, nome, descricao, atualizadoPor }: ModeloDeTextos) {
    const sim = await pedirConfirmacao({
      titulo: 'Apagar o modelo de textos?',
      tom: 'perigo',
      detalhes: [
        { rotulo: 'Modelo', valor: nome || 'Sem nome' },
        ...(descricao ? [{ rotulo: 'Para quando usar', valor: descricao }] : []),
        ...(atualizadoPor ? [{ rotulo: 'Última alteração por', valor: atualizadoPor }] : []),
      ],
      mensagem:
        'As propostas já enviadas guardam os textos do envio e não mudam.\n\nOs rascunhos que usam este modelo passam a usar os textos da empresa.',
      aviso: 'O modelo apagado não volta: para usá-lo de novo, será preciso escrevê-lo outra vez.',
      confirmar: 'Apagar o modelo',
      cancelar: 'Manter',
    })
    if (!sim) return
    // gravando from this call disables the delete buttons of all cards while the deletion runs.
    // The form's own buttons follow emEdicao.gravando instead, which is a separate flag.
    await gravar(async () => {
      await deleteItem(COLECAO_DOS_TEXTOS, id)
      // Only after the deletion has gone through: if deleteItem fails, this line is not reached
      // and an open draft of the model stays on the screen.
      emEdicao.esquecerModelo(id)
      return 'Modelo apagado.'
    }, 'Não consegui apagar')
  }

  // Used in one of two places: inside the empty notice when there are no models, or under the list
  // when there are some. Both need the form to be closed, so the button is gone while a model is
  // open. Without the permission the value is false and React draws nothing.
  const novo = pode.criar && (
    <Botao
      variante="secundario"
      className="self-start"
      icone={<Plus aria-hidden size={16} />}
      onClick={() => void abrirModelo()}
    >
      Novo modelo de textos
    </Botao>
  )
  return (
    <div className="flex min-w-0 flex-col gap-4">
      {modelos.length ? (
        <ul className="grid gap-3 sm:grid-cols-2">
          {modelos
            .toSorted((a, b) => compararTexto(a.nome, b.nome))
            .map(este => (
              <li
                key={este.id}
                className={juntarClasses('cartao flex flex-col gap-2', este.id === modelo?.id && 'border-marca-600')}
              >
                <h3 className="font-semibold break-words text-slate-900">{este.nome || 'Sem nome'}</h3>
                {este.descricao && <p className="line-clamp-2 text-sm text-slate-600">{este.descricao}</p>}
                <p className="flex-1 text-sm text-slate-700">{oQueMuda(este)}</p>
                <div className="flex flex-wrap gap-1.5">
                  {pode.editar && (
                    <Botao variante="escritorio" onClick={() => void abrirModelo(este)}>
                      Editar
                    </Botao>
                  )}
                  {pode.criar && (
                    <Botao variante="escritorio" onClick={() => void abrirModelo(este, true)}>
                      Duplicar
                    </Botao>
                  )}
                  {pode.apagar && (
                    <Botao variante="escritorio" disabled={gravando} onClick={() => void apagar(este)}>
                      Apagar
                    </Botao>
                  )}
                </div>
              </li>
            ))}
        </ul>
      ) : (
        !modelo && (
          <Vazio
            titulo="Nenhum modelo de textos ainda"
            dica="Um modelo muda alguns textos da empresa para um tipo de cliente, e quem vende o escolhe na proposta."
            acao={novo}
          />
        )
      )}
      {modelos.length > 0 && !modelo && novo}
      {modelo && (
        <section aria-label="Modelo aberto" className="cartao flex flex-col gap-4">
          <div className="grid gap-3 sm:grid-cols-2">
            <CampoForm label="Nome do modelo" required error={erros.nome}>
              <CampoTexto
                maxLength={120}
                value={modelo.nome}
                aoMudar={nome => emEdicao.mudarModelo({ nome })}
                placeholder="Ex.: Condomínio"
              />
            </CampoForm>
            <CampoForm label="Para quando usar">
              <CampoTexto
                maxLength={200}
                value={modelo.descricao}
                aoMudar={descricao => emEdicao.mudarModelo({ descricao })}
              />
            </CampoForm>
          </div>
          <PainelDosTextos
            camada={modelo.camada}
            abaixo={daEmpresa}
            valores={valores}
            aoMudar={camada => emEdicao.mudarModelo({ camada })}
          />
          <div className="sticky bottom-0 -mx-4 -mb-4 flex items-center justify-end gap-2 border-t border-slate-200 bg-white px-4 py-3">
            <span role="status" className="mr-auto text-sm text-amber-800">
              {modeloMudou && 'Alterações não salvas.'}
            </span>
            <Botao variante="fantasma" disabled={emEdicao.gravando} onClick={() => void emEdicao.largarModelo()}>
              {modeloMudou ? 'Descartar' : 'Fechar'}
            </Botao>
            <Botao
              disabled={(!modeloMudou && modelo.id !== null) || emEdicao.gravando}
              onClick={() => cobrarErros() || void emEdicao.salvarModelo()}
            >
              {emEdicao.gravando ? 'Salvando…' : 'Salvar o modelo'}
            </Botao>
          </div>
        </section>
      )}
    </div>
  )
}
