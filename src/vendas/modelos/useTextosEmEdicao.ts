/*
 * Keeps two drafts open at once, the company's texts and one model, and decides when they count as
 * changed and how they are saved. They start from the stored drafts, live in one state object and
 * are written back to storage as they change. Each draft carries in partiuDe the mark of the
 * version it began from; if the saved version now has another mark, saving asks before
 * overwriting. Saving is asynchronous, so on completion the draft is dropped only if it is still
 * the same object that was sent.
 */
import { useEffect, useMemo, useState } from 'react'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { motivoDoErro } from '@/sessao/erros/frases'
import {
  CAMADA_VAZIA,
  type CamadaDeTextos,
  camadaDeTextos,
  ID_DOS_TEXTOS_DA_EMPRESA,
  juntarCamadas,
  type ModeloDeTextos,
} from '../propostas/camadas'
import { pedirParaSalvarPorCima } from './pedirParaSalvarPorCima'
import { guardarRascunho, lerRascunhos, type ModeloDeTextosEmEdicao } from './rascunhosDosTextos'
import {
  type AutorDosTextos,
  HistoricoNaoGravado,
  marcaDaVersao,
  NOME_DOS_TEXTOS_DA_EMPRESA,
  salvarModeloDeTextos,
  salvarTextosDaEmpresa,
} from './salvarTextos'

/**
 * Compares the serialised forms, so key order counts. The layers on both sides are passed through
 * camadaDeTextos first.
 */
const iguais = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b)

/**
 * The leading space is part of the result, so a blank name leaves no gap and the sentences join it
 * without a space of their own.
 */
const entreAspas = (nome: string) => (nome.trim() ? ` "${nome.trim()}"` : '')

interface Props {
  orgId: string
  guardados: readonly ModeloDeTextos[]
  autor: AutorDosTextos
}

/** Os textos da empresa e o modelo que estão abertos: o que mudou, e como se salva sem passar por cima de um colega. */
export function useTextosEmEdicao({ orgId, guardados, autor }: Props) {
  const [{ empresa, modelo }, setEmEdicao] = useState(() => lerRascunhos(orgId))
  // HistoricoNaoGravado brings a complete message of its own, shown without the prefix about not
  // having saved.
  const { gravar, gravando } = useGravacao({
    frase: (erro, oQue) => (erro instanceof HistoricoNaoGravado ? erro.message : `${oQue}: ${motivoDoErro(erro)}.`),
  })

  const daEmpresa = guardados.find(({ id }) => id === ID_DOS_TEXTOS_DA_EMPRESA)
  const modelos = useMemo(() => guardados.filter(({ tipo }) => tipo === 'modelo'), [guardados])
  const camadaGuardada = useMemo(() => juntarCamadas(daEmpresa), [daEmpresa])
  // An open draft wins over what is stored, even when a newer stored version arrives.
  const camadaDaEmpresa = empresa?.camada ?? camadaGuardada
  // Having a draft is not enough to count as changed: typing something and then undoing it by hand
  // makes this false again.
  const empresaMudou = empresa !== null && !iguais(camadaDeTextos(empresa.camada), camadaDeTextos(camadaGuardada))

  const modeloGuardado = modelos.find(({ id }) => id === modelo?.id)
  // A model with no stored counterpart is compared with blanks. A new empty one therefore counts
  // as unchanged, while a copy counts as changed from the start, because its name is already
  // filled in.
  const modeloMudou =
    modelo !== null &&
    !iguais(
      [modelo.nome, modelo.descricao, camadaDeTextos(modelo.camada, daEmpresa)],
      [
        modeloGuardado?.nome ?? '',
        modeloGuardado?.descricao ?? '',
        camadaDeTextos(modeloGuardado ?? CAMADA_VAZIA, daEmpresa),
      ],
    )

  // Recarregar a página, ou sair dela, não leva o que se escreveu.
  useEffect(() => guardarRascunho(orgId, 'empresa', empresa), [orgId, empresa])
  // Each draft has its own effect, so editing one does not rewrite the other, which another tab
  // may have stored in the meantime.
  useEffect(() => guardarRascunho(orgId, 'modelo', modelo), [orgId, modelo])

  // While there are real changes, the starting mark is preserved. If editing began at version A
  // and a colleague saves B, the mark stays A and saving will ask; taking the current mark at each
  // keystroke would hide B. With no changes pending, the draft starts again from the current
  // version. Null removes the draft.
  const porEmpresa = (camada: CamadaDeTextos | null) =>
    setEmEdicao(atual => ({
      ...atual,
      empresa: camada && {
        camada,
        partiuDe: empresaMudou && atual.empresa ? atual.empresa.partiuDe : marcaDaVersao(daEmpresa),
      },
    }))
  const porModelo = (novo: ModeloDeTextosEmEdicao | null) => setEmEdicao(atual => ({ ...atual, modelo: novo }))

  async function salvarEmpresa(): Promise<void> {
    if (!empresa) return
    // With nothing stored yet there is no colleague's version to overwrite, so the question is
    // skipped.
    if (daEmpresa && marcaDaVersao(daEmpresa) !== empresa.partiuDe) {
      const sim = await pedirParaSalvarPorCima({
        titulo: 'Os textos da empresa mudaram enquanto você editava',
        fez: 'salvou os textos da empresa',
        guardado: daEmpresa,
        aviso: ' A versão dela continua no histórico, de onde pode ser recuperada.',
      })
      if (!sim) return
    }
    // The mark is worked out from what is being sent, without waiting for guardados to bring it
    // back. Text typed meanwhile takes it as its new starting point, so the next save does not
    // mistake this one for a colleague's.
    const partiuDe = marcaDaVersao({ ...camadaDeTextos(empresa.camada), nome: NOME_DOS_TEXTOS_DA_EMPRESA })
    // O que se escreveu enquanto se gravava continua por salvar.
    const largarOSalvo = () =>
      setEmEdicao(atual => ({
        ...atual,
        empresa: atual.empresa && atual.empresa !== empresa ? { ...atual.empresa, partiuDe } : null,
      }))
    await gravar(async () => {
      try {
        await salvarTextosDaEmpresa(empresa.camada, Boolean(daEmpresa), autor)
      } catch (erro) {
        // In this failure the draft is released as after a success, and the error still goes on so
        // that gravar can report it. With other errors the draft stays open to be tried again.
        if (erro instanceof HistoricoNaoGravado) largarOSalvo()
        throw erro
      }
      largarOSalvo()
      return 'Textos da empresa salvos — já valem para as propostas novas. As já enviadas não mudam.'
    }, 'Não consegui salvar')
  }

  async function salvarModelo(): Promise<void> {
    if (!modelo) return
    if (modeloGuardado && marcaDaVersao(modeloGuardado) !== modelo.partiuDe) {
      const sim = await pedirParaSalvarPorCima({
        titulo: `O modelo "${modelo.nome.trim()}" mudou enquanto você editava`,
        fez: 'salvou este modelo',
        guardado: modeloGuardado,
      })
      if (!sim) return
    }
    await gravar(async () => {
      // If the model was edited during the write, the newer text stays open and receives the saved
      // id and mark; otherwise the model closes.
      const salvo = await salvarModeloDeTextos(modelo, Boolean(modeloGuardado), daEmpresa, autor)
      setEmEdicao(atual => ({
        ...atual,
        modelo:
          atual.modelo && atual.modelo !== modelo
            ? { ...atual.modelo, id: salvo.id, partiuDe: marcaDaVersao(salvo) }
            : null,
      }))
      return `Modelo "${modelo.nome.trim()}" salvo — já aparece para escolher na proposta.`
    }, 'Não consegui salvar o modelo')
  }

  /** Sem nada a abrir, um modelo novo; a cópia nasce sem id. Falso, se a pessoa preferiu continuar no que editava. */
  async function abrirModelo(de?: ModeloDeTextos, copia = false): Promise<boolean> {
    // O que se está gravando ainda é o modelo aberto.
    if (gravando) return false
    // Only real changes call for the question; an untouched model is replaced at once.
    if (modelo && modeloMudou) {
      const sim = await pedirConfirmacao({
        titulo: 'Descartar as alterações do modelo aberto?',
        tom: 'perigo',
        mensagem: `O modelo${entreAspas(modelo.nome)} tem alterações que ainda não foram salvas. Abrir outro descarta essas alterações.`,
        confirmar: 'Descartar e abrir',
        cancelar: 'Continuar editando',
      })
      if (!sim) return false
    }
    // A copy of "Condomínio" becomes "Condomínio (cópia)", with a null id and an empty mark, so
    // saving it does not match the original. Without de, the name and description are empty.
    porModelo({
      id: (!copia && de?.id) || null,
      nome: copia ? `${de?.nome || 'Modelo'} (cópia)` : (de?.nome ?? ''),
      descricao: de?.descricao ?? '',
      camada: juntarCamadas(de),
      partiuDe: copia ? '' : marcaDaVersao(de),
    })
    return true
  }

  async function largarModelo(): Promise<void> {
    if (modelo && modeloMudou) {
      // The fallback inside the sentence covers a model with no name, giving "em este modelo" the
      // space that entreAspas would have brought.
      const sim = await pedirConfirmacao({
        titulo: 'Descartar as alterações deste modelo?',
        tom: 'perigo',
        mensagem: `As alterações em${entreAspas(modelo.nome) || ' este modelo'} que ainda não foram salvas se perdem.`,
        confirmar: 'Descartar as alterações',
        cancelar: 'Continuar editando',
      })
      if (!sim) return
    }
    porModelo(null)
  }

  return {
    modelos,
    camadaDaEmpresa,
    empresaMudou,
    modelo,
    modeloMudou,
    gravando,
    mudarEmpresa: porEmpresa,
    largarEmpresa: () => porEmpresa(null),
    // Merges into the model of the current render and does nothing when none is open. Fields that
    // change together belong in the same call, since a second call in that render would start from
    // the same modelo.
    mudarModelo: (mudanca: Partial<ModeloDeTextosEmEdicao>) => modelo && porModelo({ ...modelo, ...mudanca }),
    salvarEmpresa,
    salvarModelo,
    abrirModelo,
    largarModelo,
    /** O modelo que se editava foi apagado. */
    esquecerModelo: (id: string) => modelo?.id === id && porModelo(null),
  }
}

export type TextosEmEdicao = ReturnType<typeof useTextosEmEdicao>
