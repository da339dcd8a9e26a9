/*
 * Builds the panel where appearance models are chosen, edited, previewed and given to clocks. The
 * models live in `useModelosEmEdicao`: the panel reads the list, the chosen model and the default
 * from it and sends the actions back, the save bar's included. Which model a clock uses is a
 * separate matter, written straight to the clock's record by `ModeloDeCadaRelogio` without going
 * through that bar. The editor gets the chosen model as it is being typed, and whatever draws a
 * model gets a normalised copy.
 */
import { updateItem } from '@/data/gravacao/itens'
import { juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { BarraDeSalvar } from '@/data/ui/formulario/BarraDeSalvar'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useAto } from '../../aparelhos/useAto'
import type { DispositivoPareado } from '../../tipos'
import { APARENCIA_ORIGINAL, type AparenciaDoRelogio, normalizarAparencia } from '../aparencia'
import { fundoDoRelogio } from '../coresDoRelogio'
import { EscolhaDoModelo } from '../EscolhaDoModelo'
import { EditorDoModelo } from './EditorDoModelo'
import { PreviaDoRelogio } from './PreviaDoRelogio'
import { useModelosEmEdicao } from './useModelosEmEdicao'

interface Props {
  relogios: readonly DispositivoPareado[]
  /**
   * When false, the model actions disappear and the form and the clocks' selectors are disabled,
   * but the models can still be picked and previewed.
   */
  podeEditar: boolean
}

interface PropsDaAmostra {
  /**
   * Has to be normalised, because its values go straight into the sample's CSS.
   */
  modelo: AparenciaDoRelogio
  escolhido: boolean
  /**
   * Independent of `escolhido`: one is the model open on the panel, the other the one used by
   * clocks without a model of their own.
   */
  padrao: boolean
  aoEscolher: () => void
}

/**
 * The miniature uses the model's real background, photo and veil included, with a bar in the
 * highlight colour. `aria-pressed` tells a screen reader which one is chosen, since the border
 * alone wouldn't.
 */
const AmostraDoModelo = ({ modelo, escolhido, padrao, aoEscolher }: PropsDaAmostra) => (
  <button
    type="button"
    aria-pressed={escolhido}
    onClick={aoEscolher}
    className={juntarClasses(
      'flex max-w-full items-center gap-2 rounded-lg border p-1.5 pr-3 text-sm font-medium',
      escolhido ? 'border-marca-600 bg-marca-50' : 'border-slate-200 hover:bg-slate-50',
    )}
  >
    <span
      className="grid h-9 w-14 shrink-0 place-items-center rounded border border-slate-200"
      style={{ background: fundoDoRelogio(modelo) }}
    >
      <span className="h-2 w-7 rounded-full" style={{ background: modelo.corDestaque }} />
    </span>
    <span className="truncate">{modelo.nome}</span>
    {padrao && (
      <Selo tom="info" semPonto>
        padrão
      </Selo>
    )}
  </button>
)

function ModeloDeCadaRelogio({ relogios, podeEditar }: Props) {
  const { fazer } = useAto()
  // A null `aparenciaId` removes the clock's own choice, and `aparenciaDoAparelho` then goes on to
  // the company's default. `modelo` serves only the message: for a clock 'Portaria' and a model
  // 'Azul' it reads '"Portaria" passa a usar "Azul".', and with null the name is ignored.
  const trocar = ({ id, nome }: DispositivoPareado, aparenciaId: string | null, modelo = 'o modelo') =>
    fazer(
      () => updateItem('dispositivos', id, { aparenciaId }),
      `"${nome}" passa a usar ${aparenciaId ? `"${modelo}"` : 'o padrão da empresa'}.`,
      'trocar a aparência do aparelho',
      `${id}:${aparenciaId}`,
    )
  // Each selector shows the `aparenciaId` of the clock's record, with no copy kept here, so it
  // changes when `relogios` does.
  return (
    <SecaoDaPagina>
      <CabecalhoDoCartao apoio="A troca vale na hora, sem parear de novo.">O modelo de cada relógio</CabecalhoDoCartao>
      <GradeDoFormulario>
        {relogios.map(relogio => (
          <EscolhaDoModelo
            key={relogio.id}
            rotulo={relogio.nome ?? ''}
            disabled={!podeEditar}
            value={relogio.aparenciaId}
            aoMudar={(aparenciaId, nome) => void trocar(relogio, aparenciaId, nome)}
          />
        ))}
      </GradeDoFormulario>
    </SecaoDaPagina>
  )
}

export function PainelDasAparencias({ relogios, podeEditar }: Props) {
  // Stays above the early returns, because React needs the same hooks called in the same order at
  // each render.
  const edicao = useModelosEmEdicao()
  const { todos, escolhido, padraoId } = edicao
  // Loading and failure both leave before `escolhido.id` is read, so the rest of the panel deals
  // only with models that were loaded.
  if (edicao.carregando) return <Esqueleto linhas={4} altura="h-20" />
  if (edicao.erro) return <ErroComTentar mensagem={mensagemDeErro(edicao.erro, 'ler os modelos de aparência')} />
  // The Original can't be deleted or edited, so a note takes the place of the form. It can still
  // be copied or made the default.
  const ehOriginal = escolhido.id === APARENCIA_ORIGINAL.id
  // Counts the clocks that name this model. Those that follow the default have no id of their own
  // and stay out, even when this model is the default: with 'a', 'a' and null, choosing 'a' gives
  // 2. `apagar` receives the number.
  const usando = relogios.filter(({ aparenciaId }) => aparenciaId === escolhido.id).length

  // The editor gets `escolhido` without normalising, because normalising trims: a space typed at
  // the end of a word would vanish before the next letter. The `key` with the model's id mounts a
  // new form when another model is chosen, so a draft such as a half-typed hour doesn't pass from
  // one model to the next. The `fieldset` disables the form's native controls in one place.
  return (
    <>
      <SecaoDaPagina>
        <CabecalhoDoCartao
          apoio="Cada relógio usa o seu modelo, ou o padrão da empresa."
          acoes={
            podeEditar && (
              <>
                {!ehOriginal && (
                  <Botao variante="fantasma" onClick={() => edicao.apagar(usando)}>
                    Apagar
                  </Botao>
                )}
                <Botao variante="secundario" disabled={escolhido.id === padraoId} onClick={edicao.tornarPadrao}>
                  Tornar padrão
                </Botao>
                <Botao variante="secundario" onClick={edicao.copiar}>
                  Novo modelo
                </Botao>
              </>
            )
          }
        >
          Aparência dos relógios
        </CabecalhoDoCartao>
        <div className="flex flex-wrap gap-2">
          {todos.map(modelo => (
            <AmostraDoModelo
              key={modelo.id}
              modelo={normalizarAparencia(modelo)}
              escolhido={modelo.id === escolhido.id}
              padrao={modelo.id === padraoId}
              aoEscolher={() => edicao.escolher(modelo.id)}
            />
          ))}
        </div>
        <div className="my-5 grid grid-cols-1 items-start gap-6 lg:grid-cols-2">
          <div className="lg:sticky lg:top-4 lg:order-last">
            <PreviaDoRelogio aparencia={normalizarAparencia(escolhido)} />
          </div>
          {ehOriginal ? (
            <NotaDoFormulario>
              O Original vem com o sistema e não muda. "Novo modelo" faz uma cópia do que está escolhido, para ajustar
              as cores, os textos e os nomes dos botões.
            </NotaDoFormulario>
          ) : (
            <fieldset disabled={!podeEditar} className="min-w-0">
              <EditorDoModelo key={escolhido.id} modelo={escolhido} aoMudar={edicao.editar} />
            </fieldset>
          )}
        </div>
        <BarraDeSalvar
          rotulo="Salvar aparência"
          mudou={edicao.alterado}
          salvando={edicao.salvando}
          podeGravar={podeEditar}
          aoSalvar={edicao.salvar}
          aoDescartar={edicao.descartar}
        />
      </SecaoDaPagina>
      {relogios.length > 0 && <ModeloDeCadaRelogio relogios={relogios} podeEditar={podeEditar} />}
    </>
  )
}
