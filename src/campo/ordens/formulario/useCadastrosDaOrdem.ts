/*
 * Joins the readings an order is filled from into one bundle, held back whole until juntarLeituras
 * reports neither waiting nor error, with the stored model changes passed through modelosDeOrdem
 * on the way.
 */
import { useMemo } from 'react'
import { useQuadroDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { usePostosVisiveis } from '@/escalas/usePostosVisiveis'
import { modelosDeOrdem } from '../../plano/modelosDeOrdem'
import type { CadastrosDaOrdem } from './montarOrdem'

interface LeituraDosCadastros {
  /** Nulos enquanto falta alguma parte: a ordem sairia sem a equipe, ou sem o lugar. */
  cadastros: CadastrosDaOrdem | null
  erro: Error | null
}

/** Tudo de que sai uma ordem preenchida. */
export function useCadastrosDaOrdem(): LeituraDosCadastros {
  const contratos = useCollection('contratos')
  const postos = usePostosVisiveis()
  const clientes = useCollection('clientes')
  const lotacoes = useCollection('escalas')
  const pessoas = useQuadroDaEquipe()
  const mudancas = useCollection('ordens_servico_modelos')
  // Keyed on the data alone, so modelos keeps its identity while mudancas.data does; the cadastros
  // object below is new at each render.
  const modelos = useMemo(() => modelosDeOrdem(mudancas.data), [mudancas.data])
  const { carregando, erro } = juntarLeituras(contratos, postos, clientes, lotacoes, pessoas, mudancas)
  // Null cadastros with an erro is a failure; with a null erro the readings are still on their
  // way.
  if (erro || carregando) return { cadastros: null, erro }
  return {
    cadastros: {
      contratos: contratos.data,
      postos: postos.data,
      clientes: clientes.data,
      lotacoes: lotacoes.data,
      pessoas: pessoas.data,
      modelos,
    },
    erro,
  }
}
