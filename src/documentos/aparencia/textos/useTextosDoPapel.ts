import { useMemo, useState } from 'react'
import { type CorpoPersonalizado, normalizarCorpo } from '@/data/papel/corpo'
import { DECLARACOES } from '@/data/papel/declaracoes'
import { normalizarTextos, type TextosDoPapel } from '@/data/papel/textosDosPapeis'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { nomeDoPapel } from '../perguntas'
import type { Autor, TextosGuardados } from '../tipos'
import { salvarTextosDoPapel, textosAGravar } from './salvarTextosDoPapel'

const corpoDeFabrica = (papel: string): CorpoPersonalizado => ({
  ordem: DECLARACOES[papel]?.secoes.map(({ id }) => id) ?? [],
  ocultas: [],
  blocos: [],
})

interface Rascunho {
  /** Só os que se mexeram: nos outros vale o que um colega salvar entretanto. */
  textos?: TextosDoPapel
  corpo?: CorpoPersonalizado
}

/** Os textos e o corpo de um papel em edição: o que se escreveu por cima do que está guardado, até salvar. */
export function useTextosDoPapel(papel: string, guardado: TextosGuardados | undefined, autor: Autor) {
  const [rascunho, setRascunho] = useState<Rascunho>({})
  const { gravar, gravando } = useGravacao()
  const deAgora = useMemo(
    () => ({
      textos: normalizarTextos(papel, guardado?.textos),
      corpo: normalizarCorpo(papel, guardado?.corpo) ?? corpoDeFabrica(papel),
    }),
    [papel, guardado],
  )
  const textos = useMemo(() => ({ ...deAgora.textos, ...rascunho.textos }), [deAgora, rascunho.textos])
  const { corpo = deAgora.corpo } = rascunho
  const alterados = useMemo(
    () =>
      JSON.stringify(textosAGravar(papel, undefined, { textos, corpo })) !==
      JSON.stringify(textosAGravar(papel, undefined, deAgora)),
    [papel, textos, corpo, deAgora],
  )
  return {
    textos,
    corpo,
    alterados,
    gravando,
    mudarTexto: (chave: string, texto: string) =>
      setRascunho(atual => ({ ...atual, textos: { ...atual.textos, [chave]: texto } })),
    mudarCorpo: (mudanca: (corpo: CorpoPersonalizado) => CorpoPersonalizado) =>
      setRascunho(atual => ({ ...atual, corpo: mudanca(atual.corpo ?? deAgora.corpo) })),
    descartar: () => setRascunho({}),
    salvar: () =>
      gravar(async () => {
        await salvarTextosDoPapel(papel, guardado, { ...rascunho, textos }, autor)
        // O que se escreveu enquanto se esperava continua por salvar.
        setRascunho(atual => (atual === rascunho ? {} : atual))
        return `Textos de "${nomeDoPapel(papel)}" salvos.`
      }, 'salvar os textos'),
  }
}

export type EdicaoDosTextos = ReturnType<typeof useTextosDoPapel>
