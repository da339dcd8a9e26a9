/*
 * Shows one occurrence in the report with its rectifications, and lets the user classify it and
 * prepare a revised text. A revision starts from the person's own editing or from an AI
 * suggestion; both pass through the edit state held by the parent and reach the report only in
 * usarTexto. The registered text is never altered here: classes and revisions are kept in maps
 * inside the report, keyed by the occurrence's id.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { LoaderCircle } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { GrupoDeOcorrencias } from '../ocorrencias/agruparOcorrencias'
import { sugerirTipoDeOcorrencia, TIPOS_DE_OCORRENCIA } from '../ocorrencias/tiposDeOcorrencia'
import type { RelatorioNaTela } from './useRelatorioDaNoite'

/**
 * The import appears only as a type and is erased on compilation, so the server module is not
 * pulled into the client by this line. At run time the function is found by the name in quotes,
 * which has to match the server's.
 */
const revisarOcorrencia = noServidor<typeof import('./servidor/revisarOcorrencia.funcao')>('revisarOcorrencia')

/** O texto que se está escrevendo para uma ocorrência: só de uma de cada vez. */
export interface TextoEmEdicao {
  ocorrenciaId: string
  texto: string
  /**
   * Stays true when the person retouches a suggestion, because typing replaces only texto. The
   * saved revision is then still marked as coming from the AI.
   */
  daIa: boolean
}

interface Props {
  grupo: GrupoDeOcorrencias
  relatorio: RelatorioNaTela
  emEdicao: TextoEmEdicao | null
  aoEditar: (edicao: TextoEmEdicao | null) => void
}

const Caixa = ({ titulo, children }: { titulo: string; children: ReactNode }) => (
  <div className="flex flex-col gap-2 rounded-md border border-slate-200 bg-slate-50 p-3">
    <p className="text-xs font-medium text-slate-700">{titulo}</p>
    {children}
  </div>
)

/**
 * An empty author name is filtered out, so the result is just the date and time with no dangling
 * separator.
 */
export const quandoEQuem = ({ em, autorNome }: { em: string; autorNome: string }): string =>
  [`${diaEMes(em)} ${horaDoInstante(em)}`, autorNome].filter(Boolean).join(' · ')

export function OcorrenciaNoRelatorio({ grupo, relatorio, emEdicao, aoEditar }: Props) {
  const { ocorrencia, retificacoes, orfa } = grupo
  const { id, texto, foto } = ocorrencia
  const { f, mudar } = relatorio
  const { ator } = useAuth()
  const notify = useToast()
  const [perguntando, setPerguntando] = useState(false)
  // The class given at registration wins, and the buttons are then disabled. Otherwise the choice
  // made in the report applies, and it can still be changed.
  const escolhida = ocorrencia.tipo || f.ocorrenciasTipo[id]
  // Only a hint: the suggested button gets a ring and a question mark, but nothing is saved until
  // someone presses it. Once a class is chosen, no suggestion is computed.
  const sugerida = escolhida ? null : sugerirTipoDeOcorrencia(texto)
  const revisada = f.ocorrenciasRevisadas[id]
  // The parent holds one edit for the whole list. If it belongs to another occurrence, this card
  // sees null and shows its revision or its buttons.
  const edicao = emEdicao?.ocorrenciaId === id ? emEdicao : null

  // Saves the trimmed text under this occurrence's id and then closes the editor. The button that
  // calls it is disabled while the text is blank, so an empty revision is not stored. The
  // signed-in user's name is recorded for AI texts too, although the heading then shows "IA".
  function usarTexto({ texto: novo, daIa }: TextoEmEdicao) {
    const revisao = { texto: novo.trim(), por: daIa ? 'ia' : 'pessoa', autorNome: ator?.nome ?? '' }
    mudar({ ocorrenciasRevisadas: { ...f.ocorrenciasRevisadas, [id]: revisao } })
    aoEditar(null)
  }
  function voltarAoOriginal() {
    // Takes this id out by destructuring and keeps the rest in a new object, leaving the map in f
    // unmodified. Spreading the old map, as usarTexto does, could not remove a key.
    const { [id]: _, ...outras } = f.ocorrenciasRevisadas
    mudar({ ocorrenciasRevisadas: outras })
  }
  // There are two ways to fail: the server may answer with ok false and a reason, or the call
  // itself may throw. Both end in an error toast, and the occurrence keeps its text.
  async function revisarComIa() {
    setPerguntando(true)
    try {
      const resposta = await revisarOcorrencia({ ocorrenciaId: id })
      // The suggestion opens in the editor and is not saved, so a person has to accept it first.
      if (resposta.ok) aoEditar({ ocorrenciaId: id, texto: resposta.texto, daIa: true })
      else notify(resposta.motivo, 'error')
    } catch (erro) {
      notify(mensagemDeErro(erro, 'revisar o texto'), 'error')
    } finally {
      // Runs after success and failure alike; otherwise an error would leave the button disabled
      // and spinning.
      setPerguntando(false)
    }
  }

  // An open edit comes before a saved revision, and the two starting buttons show only when there
  // is neither. To revise a text again, the user first returns to the original.
  return (
    <li className="flex flex-col gap-3 rounded-lg border border-slate-200 p-3 text-sm">
      <div>
        {orfa && <Selo tom="atencao">retificação sem o registro original</Selo>}
        <p className="text-xs text-slate-600">{quandoEQuem(ocorrencia)}</p>
        <p className="whitespace-pre-line text-slate-900">{texto}</p>
      </div>
      {foto && <img src={foto} alt="Foto da ocorrência" className="max-h-72 self-start rounded-md" />}
      {retificacoes.map(retificacao => (
        <div key={retificacao.id} className="rounded-md border border-amber-200 bg-amber-50 p-2">
          <p className="text-xs text-slate-700">
            <b>Retificação</b> {quandoEQuem(retificacao)}
          </p>
          <p className="whitespace-pre-line">{retificacao.texto}</p>
        </div>
      ))}
      {/* biome-ignore lint/a11y/useSemanticElements: um fieldset traria a moldura e a legenda do navegador. */}
      <div role="group" aria-label="Classe da ocorrência" className="flex flex-wrap gap-1.5">
        {TIPOS_DE_OCORRENCIA.map(tipo => (
          <button
            key={tipo.id}
            type="button"
            aria-pressed={tipo.id === escolhida}
            disabled={!!ocorrencia.tipo}
            onClick={() => mudar({ ocorrenciasTipo: { ...f.ocorrenciasTipo, [id]: tipo.id } })}
            className={juntarClasses(
              'alvo rounded-md border px-2.5 text-xs disabled:cursor-not-allowed',
              tipo.id === escolhida
                ? 'border-marca-600 bg-marca-50 font-medium text-marca-800'
                : 'border-slate-300 bg-white text-slate-700 disabled:opacity-50',
              tipo.id === sugerida && 'ring-2 ring-amber-400',
            )}
          >
            {tipo.rotulo}
            {tipo.id === sugerida && ' ?'}
          </button>
        ))}
      </div>
      {edicao ? (
        <Caixa
          titulo={
            edicao.daIa
              ? 'Sugestão da IA — confira antes de usar'
              : 'Editando o texto — o registro original continua no relatório, logo abaixo'
          }
        >
          <CaixaDeTexto
            rows={4}
            maxLength={4_000}
            aria-label="Texto para o relatório"
            value={edicao.texto}
            aoMudar={novo => aoEditar({ ...edicao, texto: novo })}
          />
          <div className="flex flex-wrap gap-2">
            <Botao disabled={!edicao.texto.trim()} onClick={() => usarTexto(edicao)}>
              Usar este texto
            </Botao>
            <Botao variante="fantasma" onClick={() => aoEditar(null)}>
              {edicao.daIa ? 'Manter o original' : 'Cancelar'}
            </Botao>
          </div>
        </Caixa>
      ) : revisada ? (
        <Caixa
          titulo={`Texto revisado (${revisada.por === 'ia' ? 'IA' : revisada.autorNome}) — vai no relatório; o original fica junto`}
        >
          <p className="whitespace-pre-line text-slate-900">{revisada.texto}</p>
          <Botao variante="fantasma" className="self-start" onClick={voltarAoOriginal}>
            voltar ao original
          </Botao>
        </Caixa>
      ) : (
        <div className="flex flex-wrap gap-2">
          <Botao
            variante="escritorio"
            disabled={perguntando}
            icone={perguntando && <LoaderCircle aria-hidden size={14} className="animate-spin" />}
            onClick={() => void revisarComIa()}
          >
            Revisar com IA
          </Botao>
          <Botao variante="escritorio" onClick={() => aoEditar({ ocorrenciaId: id, texto, daIa: false })}>
            Editar o texto
          </Botao>
        </div>
      )}
    </li>
  )
}
