import { ehMapa } from '@nuvem/comum/valores'
import { agoraEmMs, paraMs } from '../calendario/fuso'

const VALIDADE_MS = 18 * 3_600_000

const semFalhar = <T>(fazer: () => T, senao: T): T => {
  try {
    return fazer()
  } catch {
    return senao
  }
}

/**
 * O que se preenche aos poucos, na rua: um telefone modesto larga a página quando abre a câmera, e quem volta continua de
 * onde estava, por 18 horas. `comeco` separa um assunto dos outros; `inteiro` diz se o que se leu ainda serve.
 */
export function rascunhosDoAparelho<T extends { inicioEm: string }>(
  comeco: string,
  inteiro: (guardado: Record<string, unknown>) => boolean,
) {
  const ler = (chave: string, agora: number): T | null =>
    semFalhar(() => {
      const guardado: unknown = JSON.parse(localStorage.getItem(comeco + chave) ?? 'null')
      if (!ehMapa(guardado) || !inteiro(guardado)) return null
      const inicio = paraMs(guardado.inicioEm)
      return inicio !== null && agora - inicio < VALIDADE_MS ? (guardado as unknown as T) : null
    }, null)

  const esquecer = (chave: string): void => semFalhar(() => localStorage.removeItem(comeco + chave), undefined)

  return {
    /** O que ficou a meio; os velhos do mesmo assunto são esquecidos. */
    abrir(chave: string, agora = agoraEmMs()): T | null {
      const guardadas = semFalhar(() => Object.keys(localStorage).filter(outra => outra.startsWith(comeco)), [])
      for (const outra of guardadas.map(guardada => guardada.slice(comeco.length)))
        if (!ler(outra, agora)) esquecer(outra)
      return ler(chave, agora)
    },
    guardar: (chave: string, rascunho: T): void =>
      semFalhar(() => localStorage.setItem(comeco + chave, JSON.stringify(rascunho)), undefined),
    esquecer,
  }
}
