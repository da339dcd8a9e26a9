/*
 * Manages the list of profiles inside the parameters form: selection, search, creation, copying,
 * replacement and removal. The list itself lives in form, and every change sends a full new array
 * through mudar. Removal is the one operation that waits, so it works on the latest list kept in a
 * ref.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useLayoutEffect, useRef, useState } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useToast } from '@/data/ui/avisos/toasts'
import type { PropsDaAba } from '@/folha/parametros/tela/useRascunhoDosParametros'
import type { PerfilBeneficio } from '../../tipos'
import { registrosDe } from '../../transporte/valeTransporte'
import { nomeDoPerfil } from '../perfis'
import { confirmarRemocao } from '../useRemocaoDePerfis'
import { comMudanca, DIAS_DE_UM_MES_COMUM } from '../valoresDoPerfil'

const EM_BRANCO = {
  vtValorDiaCentavos: 0,
  vrValorDiaCentavos: 0,
  vrCoparticipacaoPct: 0,
  diasMes: DIAS_DE_UM_MES_COMUM,
}

export function usePerfisEmEdicao({ form, mudar }: PropsDaAba, guardados: readonly PerfilBeneficio[]) {
  const notify = useToast()
  const perfis = registrosDe(form.perfis)
  // With no choice yet, or when the chosen id has left the list, escolhido falls back to the first
  // profile.
  const [escolhidoId, escolher] = useState<string | null>(null)
  const [busca, setBusca] = useState('')
  // A remoção espera pelo servidor, e nesse meio-tempo a pessoa continua digitando.
  const maisRecentes = useRef({ perfis, mudar })
  // Runs after every commit, so a pending removal finds the current list and the current mudar.
  useLayoutEffect(() => {
    maisRecentes.current = { perfis, mudar }
  })

  function incluir(dados: Omit<PerfilBeneficio, 'id'>) {
    const id = `perfil-${novoId(8)}`
    // id comes last so that it replaces the original's id, which a duplicated profile still
    // carries at run time.
    mudar({ perfis: [...perfis, { ...dados, id }] })
    escolher(id)
    // Clears the search so that the filter text does not outlive the creation of a new profile.
    setBusca('')
  }

  return {
    perfis,
    escolher,
    busca,
    setBusca,
    salvos: mapaPorId(registrosDe(guardados)),
    escolhido: perfis.find(({ id }) => id === escolhidoId) ?? perfis[0],
    // The given name and functions go over the blank values, so a new profile starts with zero
    // amounts and 22 days.
    criar: (dados: Pick<PerfilBeneficio, 'nome' | 'cargos'>) => incluir({ ...EM_BRANCO, ...dados }),
    // As funções e o passado são do original.
    duplicar: (perfil: PerfilBeneficio) =>
      incluir(
        comMudanca(perfil, {
          nome: `${nomeDoPerfil(perfil)} (cópia)`,
          cargos: [],
          arquivado: null,
          vigenteDe: null,
          anteriores: null,
        }),
      ),
    // Swaps by id and keeps the order; a profile whose id is not in the list is ignored, not
    // added.
    trocar: (...novos: PerfilBeneficio[]) =>
      mudar({ perfis: perfis.map(perfil => novos.find(({ id }) => id === perfil.id) ?? perfil) }),
    async remover(perfil: PerfilBeneficio) {
      if (!(await confirmarRemocao(perfil, notify))) return
      // Read only after the wait. Using the perfis of the render that started the removal would
      // discard what was typed meanwhile.
      const agora = maisRecentes.current
      agora.mudar({ perfis: agora.perfis.filter(({ id }) => id !== perfil.id) })
    },
  }
}

export type PerfisEmEdicao = ReturnType<typeof usePerfisEmEdicao>
