/*
 * Holds the numbers typed during a stock count and sends them without waiting for a button. A
 * typed number goes to device storage first, then into the on-screen map, which is seeded from
 * that storage on mount. While anything is unsent, a timer and the browser's online event trigger
 * sending. Storage decides what counts as saved: after an attempt, a key no longer in it is marked
 * as sent.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { ehFaltaDeRede } from '../saldos/chamarAlmoxarifado'
import { chaveDaLinha } from '../saldos/saldo'
import type { ContagemDoAlmoxarifado, LinhaDaContagem } from '../tiposDoMaterial'
import { enviarNumeros, guardarNumero, type NumeroDigitado, numerosGuardados } from './numerosGuardados'

interface NumeroNaTela extends NumeroDigitado {
  salvo: boolean
}

const PAUSA_MS = 1_200
const OUTRA_TENTATIVA_MS = 15_000

const dosGuardados = (contagemId: string): ReadonlyMap<string, NumeroNaTela> =>
  new Map(Object.entries(numerosGuardados(contagemId)).map(([chave, numero]) => [chave, { ...numero, salvo: false }]))

/** O que se digita aparece na hora, fica no aparelho e sobe sozinho, na pausa; sem sinal, espera, também fechada a página. */
export function useNumerosDaContagem({ id, linhas }: Pick<ContagemDoAlmoxarifado, 'id' | 'linhas'>) {
  const [digitados, setDigitados] = useState(() => dosGuardados(id))
  const enviando = useRef(false)
  const [falha, setFalha] = useState('')
  const porSalvar = [...digitados.values()].filter(({ salvo }) => !salvo).length

  async function salvar(): Promise<void> {
    enviando.current = true
    try {
      await enviarNumeros(id)
      setFalha('')
    } catch (erro) {
      setFalha(ehFaltaDeRede(erro) ? 'Sem internet: os números esperam neste aparelho.' : (erro as Error).message)
      // Rethrown for a caller that awaits salvar; the automatic calls swallow it, since falha
      // already carries the message.
      throw erro
    } finally {
      enviando.current = false
      const esperam = numerosGuardados(id)
      // Runs after a failure too: if two of three numbers left storage before the error, those two
      // turn saved and one stays pending.
      setDigitados(
        atuais => new Map(Array.from(atuais, ([chave, numero]) => [chave, { ...numero, salvo: !(chave in esperam) }])),
      )
    }
  }

  const salvarAoSair = useEffectEvent(() => void salvar().catch(() => {}))
  const salvarSozinho = useEffectEvent(() => {
    if (!enviando.current) void salvar().catch(() => {})
  })
  useEffect(() => {
    if (!porSalvar) return
    // A change in falha rebuilds the interval, so the wait goes from 1.2 to 15 seconds after a
    // failure and back after a success.
    const relogio = setInterval(salvarSozinho, falha ? OUTRA_TENTATIVA_MS : PAUSA_MS)
    addEventListener('online', salvarSozinho)
    return () => {
      clearInterval(relogio)
      removeEventListener('online', salvarSozinho)
    }
  }, [porSalvar, falha])

  // Quem sai da contagem na pausa não espera por outra tela para o último número subir.
  useEffect(() => salvarAoSair, [])

  /** A linha como quem conta a vê: com o que ele digitou, até ela voltar do servidor. */
  function comODigitado(linha: LinhaDaContagem): LinhaDaContagem & { aSalvar: boolean } {
    const digitado = digitados.get(chaveDaLinha(linha))
    // A saved number still covers the row while contadoEm equals antes, so the old count does not
    // flash back; once they differ, the server's row wins.
    if (!digitado || (digitado.salvo && digitado.antes !== linha.contadoEm)) return { ...linha, aSalvar: false }
    return { ...linha, contado: digitado.contado, aSalvar: !digitado.salvo }
  }

  return {
    linhas: linhas.map(comODigitado),
    comODigitado,
    digitados,
    porSalvar,
    falha,
    salvar,
    digitar({ itemId, tamanho, contadoEm }: LinhaDaContagem, contado: number | null) {
      const numero = { itemId, tamanho, contado, digitadoEm: Date.now(), antes: contadoEm }
      guardarNumero(id, numero)
      setDigitados(atuais => new Map(atuais).set(chaveDaLinha(numero), { ...numero, salvo: false }))
    },
  }
}
