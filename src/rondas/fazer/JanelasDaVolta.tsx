/*
 * Gathers the windows opened in the middle of a round: ending it incomplete, recording something
 * out of place, and explaining an absence from the base point. Each keeps its form in local state
 * and hands the finished text or object to a callback that returns the phrase for the user. Their
 * own checks throw an Error with a readable message, and JanelaDeAcao receives frase to turn
 * errors into text. Closing a window discards what was typed, since nothing is saved before the
 * main action.
 */
import { Camera, X } from 'lucide-react'
import { useState } from 'react'
import { CameraDeCampo } from '@/campo/checklists/camera/CameraDeCampo'
import type { PosicaoDoAparelho } from '@/data/mapa/posicao'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { MOTIVOS_INCOMPLETA } from '../programar/rondaProgramacao'
import { fotoQueCabe } from './fotoQueCabe'
import { type AlteracaoEscrita, CATEGORIAS_DE_ALTERACAO, MAX_FOTOS_DA_ALTERACAO } from './rondaAlteracao'

/**
 * Assumes that what was thrown is an Error; the ones thrown in these windows carry a message
 * written for the guard.
 */
const frase = (erro: unknown): string => (erro as Error).message

interface PropsDoFim {
  feitos: number
  total: number
  /**
   * Receives motive and detail already joined into one string, and resolves to the phrase to be
   * shown.
   */
  aoEncerrar: (motivo: string) => Promise<string>
  aoFechar: () => void
}

export function EncerrarIncompleta({ feitos, total, aoEncerrar, aoFechar }: PropsDoFim) {
  const [motivo, setMotivo] = useState('')
  const [detalhe, setDetalhe] = useState('')
  async function encerrar() {
    // Drops whatever is empty before joining: motive "A" with detail " b " gives "A — b", and
    // either one alone goes without the dash. A detail made only of spaces counts as empty.
    const escrito = [motivo, detalhe.trim()].filter(Boolean).join(' — ')
    // Fails only when both fields are empty; a written detail is accepted without a motive from
    // the list.
    if (!escrito) throw new Error('Escolha o motivo.')
    return aoEncerrar(escrito)
  }
  // The warning inside covers the case where the count looks complete, say 5 of 5, and the round
  // still cannot end normally because a required photo is missing.
  return (
    <JanelaDeAcao
      title="Encerrar sem completar"
      subtitulo={`${feitos} de ${total} pontos confirmados`}
      fraseDoErro={frase}
      principal={{ rotulo: 'Encerrar a ronda', oQueSeFazia: 'encerrar a ronda', fazer: encerrar }}
      aoFechar={aoFechar}
    >
      {feitos >= total && <Aviso>Falta a foto obrigatória de um ponto.</Aviso>}
      <CampoForm label="Motivo">
        <Selecao
          value={motivo}
          vazio="Escolha o motivo"
          ordenar={false}
          opcoes={MOTIVOS_INCOMPLETA}
          aoEscolher={setMotivo}
        />
      </CampoForm>
      <CampoForm label="Detalhe">
        <CaixaDeTexto maxLength={500} value={detalhe} aoMudar={setDetalhe} />
      </CampoForm>
    </JanelaDeAcao>
  )
}

interface PropsDaAlteracao {
  rondaNome: string
  guardaNome: string
  /**
   * Passed on to the camera as a function, so the position can be asked for when it is needed and
   * not fixed when the window opens. It may return null.
   */
  obterGeo: () => PosicaoDoAparelho | null
  aoRegistrar: (escrita: AlteracaoEscrita) => Promise<string>
  aoFechar: () => void
}

/** O que o vigilante achou fora do lugar. */
export function NovaAlteracao({ rondaNome, guardaNome, obterGeo, aoRegistrar, aoFechar }: PropsDaAlteracao) {
  const notify = useToast()
  const [categoria, setCategoria] = useState('')
  const [descricao, setDescricao] = useState('')
  // The photos themselves as strings, used directly as image sources and sent as they are when
  // registering.
  const [fotos, setFotos] = useState<string[]>([])
  const [fotografando, setFotografando] = useState(false)
  // How many more photos may be taken. It caps the camera, and at zero the button to photograph
  // disappears; removing a photo brings it back.
  const cabem = MAX_FOTOS_DA_ALTERACAO - fotos.length

  // Closes the camera first, so the form is back on screen while the photos are being reduced.
  // Promise.all keeps the order in which they were taken, and if one fails none of that batch is
  // added; the photos from before stay.
  async function juntar(novas: readonly string[]) {
    setFotografando(false)
    try {
      const menores = await Promise.all(novas.map(fotoQueCabe))
      // Works from the list as it is now and not as it was before the wait, since a photo may have
      // been removed meanwhile. The slice keeps the limit even if two batches finish close
      // together.
      setFotos(antes => [...antes, ...menores].slice(0, MAX_FOTOS_DA_ALTERACAO))
    } catch (erro) {
      // This runs outside the window's main action, so its errors do not pass through fraseDoErro
      // and are shown as a toast.
      notify(frase(erro), 'error')
    }
  }

  return (
    <>
      <JanelaDeAcao
        title="Registrar alteração"
        subtitulo={rondaNome}
        alterada={!!(descricao || fotos.length)}
        fraseDoErro={frase}
        principal={{
          rotulo: 'Registrar',
          oQueSeFazia: 'registrar a alteração',
          // Sends the fields as they stand; this window makes no check of its own, and a rejection
          // from aoRegistrar is worded by frase.
          fazer: () => aoRegistrar({ categoria, descricao, fotos }),
        }}
        aoFechar={aoFechar}
      >
        <CampoForm label="O que é" required>
          <Selecao
            value={categoria}
            vazio="Escolha o tipo"
            ordenar={false}
            opcoes={CATEGORIAS_DE_ALTERACAO}
            aoEscolher={setCategoria}
          />
        </CampoForm>
        <CampoForm label="O que aconteceu" required>
          <CaixaDeTexto rows={4} maxLength={2_000} value={descricao} aoMudar={setDescricao} />
        </CampoForm>
        <div className="flex flex-wrap gap-2">
          {fotos.map((foto, i) => (
            <span key={foto.slice(-40)} className="relative">
              <img src={foto} alt={`Foto ${i + 1}`} className="size-20 rounded-md object-cover" />
              <BotaoIcone
                title={`Tirar a foto ${i + 1}`}
                className="absolute -top-2 -right-2 bg-white"
                onClick={() => setFotos(antes => antes.filter(outra => outra !== foto))}
              >
                <X aria-hidden size={14} />
              </BotaoIcone>
            </span>
          ))}
          {cabem > 0 && (
            <Botao
              variante="secundario"
              className="min-h-12"
              icone={<Camera aria-hidden size={18} />}
              onClick={() => setFotografando(true)}
            >
              Fotografar
            </Botao>
          )}
        </div>
      </JanelaDeAcao>
      {fotografando && (
        <CameraDeCampo
          titulo="Foto da alteração"
          local={rondaNome}
          extra={guardaNome}
          comSegundos
          obterGeo={obterGeo}
          maximo={cabem}
          aoTerminar={novas => void juntar(novas)}
          aoFechar={() => setFotografando(false)}
        />
      )}
    </>
  )
}

/**
 * Shortcuts that fill the text box and can still be edited there. Tapping one replaces whatever
 * was written, and the texts double as React keys, so they must not repeat.
 */
const EXPLICACOES = [
  'Atendendo ocorrência em outro posto',
  'Apoio a outra viatura',
  'Deslocando entre os pontos',
  'Abastecendo o veículo',
  'Problema mecânico no veículo',
  'Orientação da coordenação',
]

interface PropsDaAusencia {
  aoExplicar: (texto: string) => Promise<string>
  aoFechar: () => void
}

/** Por que se está fora do ponto base. */
export function ExplicarAusencia({ aoExplicar, aoFechar }: PropsDaAusencia) {
  const [texto, setTexto] = useState('')
  return (
    <JanelaDeAcao
      title="Por que está fora do ponto?"
      fraseDoErro={frase}
      principal={{
        rotulo: 'Enviar',
        oQueSeFazia: 'enviar a justificativa',
        fazer: async () => {
          // A text of spaces alone counts as empty and stops here, before aoExplicar is called.
          if (!texto.trim()) throw new Error('Escolha ou escreva o motivo.')
          return aoExplicar(texto)
        },
      }}
      aoFechar={aoFechar}
    >
      <div className="flex flex-wrap gap-2">
        {EXPLICACOES.map(sugestao => (
          <Botao key={sugestao} variante="secundario" onClick={() => setTexto(sugestao)}>
            {sugestao}
          </Botao>
        ))}
      </div>
      <CampoForm label="Motivo">
        <CaixaDeTexto maxLength={300} value={texto} aoMudar={setTexto} />
      </CampoForm>
    </JanelaDeAcao>
  )
}
