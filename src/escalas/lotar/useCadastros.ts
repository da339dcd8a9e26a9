/*
 * Gives the schedule screens their shared base: the joined records, the function that applies
 * exemptions to a verdict, and the user's rights. The three hooks are independent of each other,
 * and each one follows its own live source.
 */
import { useCallback, useMemo } from 'react'
import { useQuadroDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { agoraEmISO } from '@/data/calendario/fuso'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { corrigeOPonto } from '@/ponto/frequencia/acessoDaFrequencia'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { aplicarLiberacoes } from '../conferir/liberacoes'
import { useLiberacoesValendo } from '../conferir/useLiberacoesValendo'
import { podeZerarEscalas } from '../zerar/direitos'
import { montarCadastros } from './cadastros'
import type { Liberar } from './conferirLotacao'

/** Nulos enquanto falta alguma leitura: sem a ficha, a lei deixaria passar um menor de idade. */
export function useCadastros() {
  const leituras = [
    useCollection('escalas'),
    useQuadroDaEquipe(),
    useCollection('postos'),
    useCollection('clientes'),
  ] as const
  // The names follow the order of the tuple above, so a reading added or moved there must be moved
  // here too.
  const [{ data: escalas }, { data: pessoas }, { data: postos }, { data: clientes }] = leituras
  const { carregando, erro } = juntarLeituras(...leituras)
  const pronto = !erro && !carregando
  const cadastros = useMemo(
    () => (pronto ? montarCadastros({ escalas, pessoas, postos, clientes }) : null),
    [pronto, escalas, pessoas, postos, clientes],
  )
  // With cadastros null, erro is what separates a failed reading from one still loading.
  return { cadastros, erro }
}

export function useLiberar(): Liberar {
  const liberacoes = useLiberacoesValendo()
  // The time is taken on each call, not at render, so a form left open is judged by the current
  // moment.
  return useCallback(
    (veredicto, contexto) => aplicarLiberacoes(veredicto, liberacoes, agoraEmISO(), contexto),
    [liberacoes],
  )
}

export function useDireitosNasEscalas() {
  const { ator } = useAuth()
  // Without a signed-in actor the right is denied.
  const criar = !!ator && atorPode(ator, 'inserir')
  const editar = !!ator && atorPode(ator, 'editar')
  return {
    criar,
    editar,
    emLote: criar && editar,
    zerar: podeZerarEscalas(ator),
    gravarPeriodo: !!ator && corrigeOPonto(ator),
  }
}
