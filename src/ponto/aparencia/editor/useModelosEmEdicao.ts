/*
 * Keeps a local draft over the stored appearance models. While there is no draft, the stored data
 * shows through live; the first change copies it into the draft together with a snapshot of what
 * was stored then. Later changes build on the draft, and `salvar` sends both snapshot and result
 * to `gravarEdicao`. Discarding, or a successful save, returns to the stored data.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useState } from 'react'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { useAto } from '../../aparelhos/useAto'
import {
  APARENCIA_ORIGINAL,
  type AparenciaDoRelogio,
  aparenciaDoAparelho,
  DOCUMENTO_DAS_APARENCIAS,
  modelosDaEmpresa,
  normalizarAparencia,
} from '../aparencia'
import { useAparenciasGuardadas } from '../useAparencia'

interface Modelos {
  modelos: AparenciaDoRelogio[]
  padraoId: string
}

function confirmarExclusao(nome: string, usando: number, ehPadrao: boolean): Promise<boolean> {
  // Used only when `usando` is not 0: a count of 0 is falsy, so the filter below drops that line
  // from the message.
  const voltam = usando === 1 ? '1 relógio usa este modelo e volta' : `${usando} relógios usam este modelo e voltam`
  return pedirConfirmacao({
    titulo: `Apagar o modelo "${nome}"?`,
    tom: 'perigo',
    mensagem: [
      usando && `• ${voltam} ao padrão da empresa.`,
      ehPadrao && '• Ele é o padrão: o padrão volta a ser o Original.',
    ]
      .filter(Boolean)
      .join('\n'),
    detalhes: [
      { rotulo: 'Relógios usando', valor: String(usando) },
      { rotulo: 'É o padrão da empresa', valor: ehPadrao ? 'sim' : 'não' },
    ],
    confirmar: 'Apagar o modelo',
    cancelar: 'Manter',
  })
}

/** Os modelos da empresa com o que se mudou neles: nada chega aos relógios antes de `salvar`. */
export function useModelosEmEdicao() {
  const { data, carregando, erro } = useAparenciasGuardadas()
  const guardados: Modelos = { modelos: modelosDaEmpresa(data), padraoId: aparenciaDoAparelho(data, null).id }
  const [rascunho, setRascunho] = useState<(Modelos & { aoAbrir: Modelos }) | null>(null)
  const [escolhidoId, escolher] = useState<string | null>(null)
  const { ocupado, fazer } = useAto()
  const { modelos, padraoId } = rascunho ?? guardados
  const todos = [APARENCIA_ORIGINAL, ...modelos]
  // The chosen id may no longer be in the list, for example after `descartar` removes a fresh
  // copy; the original then stands in, so `escolhido` is never undefined.
  const escolhido = todos.find(({ id }) => id === (escolhidoId ?? padraoId)) ?? APARENCIA_ORIGINAL
  // The updater form matters: two changes made before a render both apply, the second on top of
  // the first. `aoAbrir` is set only when the draft is created and carried along afterwards.
  const mudar = (mudanca: (atuais: Modelos) => Partial<Modelos>) =>
    setRascunho(atual => ({
      ...(atual ?? { ...guardados, aoAbrir: guardados }),
      ...mudanca(atual ?? guardados),
    }))

  return {
    carregando,
    erro,
    todos,
    padraoId,
    escolhido,
    escolher,
    alterado: rascunho !== null,
    salvando: ocupado,
    descartar: () => setRascunho(null),
    tornarPadrao: () => mudar(() => ({ padraoId: escolhido.id })),
    editar: (novo: (modelo: AparenciaDoRelogio) => AparenciaDoRelogio) =>
      mudar(atuais => ({
        modelos: atuais.modelos.map(modelo => (modelo.id === escolhido.id ? novo(modelo) : modelo)),
      })),
    copiar() {
      // With two models in the list the copy is called "Modelo 3".
      const copia = { ...escolhido, id: novoId(), nome: `Modelo ${modelos.length + 1}` }
      mudar(atuais => ({ modelos: [...atuais.modelos, copia] }))
      escolher(copia.id)
    },
    async apagar(relogiosUsando: number) {
      // Read before the question is asked, so the message and the change that follows agree on
      // whether this was the default.
      const ehPadrao = escolhido.id === padraoId
      if (!(await confirmarExclusao(escolhido.nome, relogiosUsando, ehPadrao))) return
      mudar(atuais => ({
        modelos: atuais.modelos.filter(({ id }) => id !== escolhido.id),
        ...(ehPadrao && { padraoId: APARENCIA_ORIGINAL.id }),
      }))
      escolher(APARENCIA_ORIGINAL.id)
    },
    async salvar() {
      const documento = { modelos: modelos.map(modelo => normalizarAparencia(modelo)), padraoId }
      const gravar = () =>
        gravarEdicao('config', DOCUMENTO_DAS_APARENCIAS, rascunho?.aoAbrir ?? guardados, documento, { criar: true })
      // An edit made while the save was running produces a new draft object, so the comparison
      // fails and that edit stays on screen instead of being thrown away.
      if (await fazer(gravar, 'Aparência salva. Os relógios mudam na hora.', 'salvar a aparência'))
        setRascunho(atual => (atual === rascunho ? null : atual))
    },
  }
}
