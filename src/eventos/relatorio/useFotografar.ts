/*
 * Queues the photos so that they are stored one at a time and tells which places still have one on
 * the way. A place counts as busy from the moment its photo is queued, not when its turn comes.
 */
import { useRef, useState } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { FotoDoRelatorio } from '../tiposDaNoite'
import type { RelatorioNaTela } from './useRelatorioDaNoite'

type Secao = FotoDoRelatorio['secao']

/** O que cada etapa recebe. */
export interface GestosDoFechamento {
  relatorio: RelatorioNaTela
  fotografar: (arquivo: File, secao: Secao, refId?: string) => void
  estaSubindo: (secao: Secao, refId?: string) => boolean
}

const lugarDaFoto = (secao: Secao, refId = '') => `${secao} ${refId}`

export function useFotografar({ guardarFoto }: RelatorioNaTela): Omit<GestosDoFechamento, 'relatorio'> {
  const notify = useToast()
  // A list and not a set: two photos for the same place are two entries, and each one that
  // finishes removes just one.
  const [subindo, setSubindo] = useState<readonly string[]>([])
  /** Uma de cada vez: dez fotos abertas juntas derrubam um celular simples. */
  const vez = useRef(Promise.resolve())
  return {
    estaSubindo: (secao, refId) => subindo.includes(lugarDaFoto(secao, refId)),
    async fotografar(arquivo, secao, refId) {
      const lugar = lugarDaFoto(secao, refId)
      setSubindo(atuais => [...atuais, lugar])
      try {
        const minha = vez.current.then(() => guardarFoto(arquivo, secao, refId))
        // The queue swallows the failure so the next photo still runs; `minha` keeps it for the
        // notice below.
        vez.current = minha.catch(() => {})
        await minha
      } catch (erro) {
        notify(mensagemDeErro(erro, 'guardar a foto'), 'error')
      } finally {
        setSubindo(atuais => atuais.toSpliced(atuais.indexOf(lugar), 1))
      }
    },
  }
}
