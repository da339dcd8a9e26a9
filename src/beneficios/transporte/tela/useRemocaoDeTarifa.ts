/*
 * Asks the server how many people have a fare in their route before taking it out of the draft. If
 * someone uses it, or the question fails, an error toast explains why and the fare stays.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useLayoutEffect, useRef } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import type { PropsDaAba } from '@/folha/parametros/tela/useRascunhoDosParametros'
import { motivoDoErro } from '@/sessao/erros/frases'
import type { TarifaVt } from '../../tipos'
import { recusaDeRemoverTarifa } from '../usoDaTarifa'
import { registrosDe } from '../valeTransporte'

const usoDaTarifa = noServidor<typeof import('../servidor/usoDaTarifa.funcao')>('usoDaTarifa')
export const removerTarifa = noServidor<typeof import('../servidor/removerTarifa.funcao')>('removerTarifa')

/** A tarifa só sai da tela se não estiver na rota de ninguém. */
export function useRemocaoDeTarifa({ form, mudar }: PropsDaAba) {
  const notify = useToast()
  // A resposta demora, e nesse meio-tempo a pessoa continua digitando.
  const maisRecentes = useRef({ form, mudar })
  // Without a dependency list this runs after each committed render, so the ref follows both the
  // latest form and the latest mudar.
  useLayoutEffect(() => {
    maisRecentes.current = { form, mudar }
  })

  return async function remover({ id, nome }: TarifaVt) {
    try {
      const { pessoas } = await usoDaTarifa({ tarifaId: id })
      if (pessoas) return notify(recusaDeRemoverTarifa(nome, pessoas), 'error')
    } catch (erro) {
      return notify(`Não consegui conferir quem usa esta tarifa (${motivoDoErro(erro)}). Tente de novo.`, 'error')
    }
    // Read after the await on purpose: filtering the list from the moment of the click would erase
    // any fare added or edited while waiting.
    const agora = maisRecentes.current
    agora.mudar({ tarifasVT: registrosDe(agora.form.tarifasVT).filter(tarifa => tarifa.id !== id) })
  }
}
