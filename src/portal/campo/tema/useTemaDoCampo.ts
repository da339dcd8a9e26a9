import { lerDocumento } from '@nuvem/cliente/banco'
import { useEffect, useMemo, useState, useSyncExternalStore } from 'react'
import { useAmbiente } from '@/data/leituras/ganchos'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { useAuth } from '@/sessao/contexto'
import { guardarNoAparelho, lerDoAparelho } from '@/shell/aparelho/guardados'
import {
  type AparenciaDoCampo,
  DOCUMENTO_DA_APARENCIA,
  modeloDaPessoa,
  normalizarAparencia,
} from '../aparencia/aparencia'
import { montarTema } from '../aparencia/montarTema'

const chaveDaAparencia = (ambiente: string) => `tarvo:campo:aparencia:${ambiente}`
const chaveDaEscolha = (ambiente: string, uid: string) => `tarvo:campo:tema:${ambiente}:${uid}`

function aparenciaLembrada(ambiente: string): AparenciaDoCampo {
  try {
    return normalizarAparencia(JSON.parse(lerDoAparelho(chaveDaAparencia(ambiente)) ?? 'null'))
  } catch {
    return normalizarAparencia(null)
  }
}

/**
 * Uma leitura por abertura da página, dê no que der: o tema não muda debaixo de quem está no meio de uma ronda. Sem sinal,
 * fica o que o celular lembra.
 */
const lidas = new Map<string, Promise<AparenciaDoCampo>>()

function lerAparencia(ambiente: string): Promise<AparenciaDoCampo> {
  let leitura = lidas.get(ambiente)
  if (!leitura) {
    leitura = lerDocumento(docDoAmbiente('config', DOCUMENTO_DA_APARENCIA)).then(
      lido => {
        const aparencia = normalizarAparencia(lido.data())
        guardarNoAparelho(chaveDaAparencia(ambiente), JSON.stringify(aparencia))
        return aparencia
      },
      () => aparenciaLembrada(ambiente),
    )
    lidas.set(ambiente, leitura)
  }
  return leitura
}

const ouvintes = new Set<() => void>()
const ouvirEscolha = (ouvinte: () => void) => {
  ouvintes.add(ouvinte)
  return () => void ouvintes.delete(ouvinte)
}

/** A aparência do aplicativo neste celular, e como a pessoa a troca, quando a empresa deixa. */
export function useTemaDoCampo() {
  const { uid } = useAuth()
  const ambiente = useAmbiente()
  const chave = chaveDaEscolha(ambiente, uid ?? '')
  const escolhido = useSyncExternalStore(ouvirEscolha, () => lerDoAparelho(chave))
  // O que se lembra veste a primeira tela; o que o servidor responder, o resto da abertura.
  const [aparencia, setAparencia] = useState(() => aparenciaLembrada(ambiente))
  useEffect(() => {
    let saiu = false
    void lerAparencia(ambiente).then(lida => saiu || setAparencia(lida))
    return () => {
      saiu = true
    }
  }, [ambiente])
  const modelo = useMemo(() => modeloDaPessoa(aparencia, escolhido), [aparencia, escolhido])
  return {
    aparencia,
    modelo,
    tema: useMemo(() => montarTema(modelo), [modelo]),
    escolher(id: string) {
      guardarNoAparelho(chave, id)
      for (const avisar of ouvintes) avisar()
    },
  }
}
