import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { LinhaContada } from '../saldos/acoes'
import { chamarAlmoxarifado, ehFaltaDeRede } from '../saldos/chamarAlmoxarifado'
import { chaveDaLinha } from '../saldos/saldo'
import type { ContagemDoAlmoxarifado, LinhaDaContagem } from '../tiposDoMaterial'

interface NumeroDigitado extends Pick<LinhaDaContagem, 'itemId' | 'tamanho'> {
  contado: number | null
  digitadoEm: number
  /** O instante que a linha guardada tinha: enquanto é o mesmo, ela ainda não sabe deste número. */
  antes: string | undefined
  salvo: boolean
}

const PAUSA_MS = 1_200
const OUTRA_TENTATIVA_MS = 15_000
const POR_ENVIO = 500

/** O que se digita aparece na hora e sobe sozinho, na pausa; sem sinal, espera e tenta de novo. */
export function useNumerosDaContagem({ id, linhas }: Pick<ContagemDoAlmoxarifado, 'id' | 'linhas'>) {
  const [digitados, setDigitados] = useState<ReadonlyMap<string, NumeroDigitado>>(new Map())
  const atuais = useRef(digitados)
  const envio = useRef<Promise<void> | null>(null)
  const [falha, setFalha] = useState('')
  const porSalvar = [...digitados.values()].filter(({ salvo }) => !salvo).length

  function guardar(novos: ReadonlyMap<string, NumeroDigitado>) {
    atuais.current = novos
    setDigitados(novos)
  }

  async function enviar(numeros: readonly NumeroDigitado[]): Promise<void> {
    for (let i = 0; i < numeros.length; i += POR_ENVIO) {
      const parte = numeros.slice(i, i + POR_ENVIO)
      const contadas = parte.map(
        ({ itemId, tamanho, contado, digitadoEm }): LinhaContada => ({
          itemId,
          tamanho,
          contado,
          haMs: Math.max(0, Date.now() - digitadoEm),
        }),
      )
      await chamarAlmoxarifado({ acao: 'contagemSalvar', contagemId: id, linhas: contadas })
      const novos = new Map(atuais.current)
      // O que se corrigiu enquanto isto subia ainda tem de subir.
      for (const numero of parte)
        if (novos.get(chaveDaLinha(numero)) === numero) novos.set(chaveDaLinha(numero), { ...numero, salvo: true })
      guardar(novos)
    }
  }

  async function salvar(): Promise<void> {
    while (envio.current) await envio.current.catch(() => {})
    const numeros = [...atuais.current.values()].filter(({ salvo }) => !salvo)
    if (!numeros.length) return
    envio.current = enviar(numeros)
    try {
      await envio.current
      setFalha('')
    } catch (erro) {
      setFalha(ehFaltaDeRede(erro) ? 'Sem internet: os números esperam neste aparelho.' : (erro as Error).message)
      throw erro
    } finally {
      envio.current = null
    }
  }

  const salvarAoSair = useEffectEvent(() => void salvar().catch(() => {}))
  const salvarSozinho = useEffectEvent(() => {
    if (!envio.current) void salvar().catch(() => {})
  })
  useEffect(() => {
    if (!porSalvar) return
    const relogio = setInterval(salvarSozinho, falha ? OUTRA_TENTATIVA_MS : PAUSA_MS)
    addEventListener('online', salvarSozinho)
    return () => {
      clearInterval(relogio)
      removeEventListener('online', salvarSozinho)
    }
  }, [porSalvar, falha])

  // Quem sai da contagem na pausa não perde o último número.
  useEffect(() => salvarAoSair, [])

  /** A linha como quem conta a vê: com o que ele digitou, até ela voltar do servidor. */
  function comODigitado(linha: LinhaDaContagem): LinhaDaContagem & { aSalvar: boolean } {
    const digitado = digitados.get(chaveDaLinha(linha))
    if (!digitado || (digitado.salvo && digitado.antes !== linha.contadoEm)) return { ...linha, aSalvar: false }
    return { ...linha, contado: digitado.contado, aSalvar: !digitado.salvo }
  }

  return {
    linhas: linhas.map(comODigitado),
    comODigitado,
    porSalvar,
    falha,
    salvar,
    digitar({ itemId, tamanho, contadoEm }: LinhaDaContagem, contado: number | null) {
      const numero = { itemId, tamanho, contado, digitadoEm: Date.now(), antes: contadoEm, salvo: false }
      guardar(new Map(atuais.current).set(chaveDaLinha(numero), numero))
    },
  }
}
