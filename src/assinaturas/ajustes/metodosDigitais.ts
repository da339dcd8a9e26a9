import { METODOS } from '../envelope/metodos'
import type { CapacidadesDeEnvio, MetodoDeAssinatura } from '../tipos'

/** Documento "assinaturas_certificado" de `config`: com que certificado se pode assinar. */
export interface MetodosDigitais {
  certificado: boolean
  /** O arquivo A1, aberto no aparelho de quem assina. */
  arquivo: boolean
  nuvem: boolean
  govbr: boolean
}

export const DOCUMENTO_DOS_METODOS = 'assinaturas_certificado'

/** O que ninguém desligou está ligado. */
export function metodosDigitais(valor?: unknown): MetodosDigitais {
  const { certificado, arquivo, nuvem, govbr } = (valor ?? {}) as Partial<Record<keyof MetodosDigitais, unknown>>
  return {
    certificado: certificado !== false,
    arquivo: arquivo !== false,
    nuvem: nuvem !== false,
    govbr: govbr !== false,
  }
}

const DESLIGADO = {
  certificado: 'Assinar com certificado está desligado em Assinaturas → Configurações.',
  govbr: 'Assinar pela conta do governo está desligado em Assinaturas → Configurações.',
}

const SEM_RAIZES = 'A assinatura digital não está configurada neste servidor.'

/** O que se pode pedir a quem assina: o ambiente deixa, e o servidor sabe conferir. */
export const metodosQueSePedem = (
  ligados: MetodosDigitais,
  queOServidorConfere: readonly MetodoDeAssinatura[],
): NonNullable<CapacidadesDeEnvio['metodos']> =>
  METODOS.map(metodo => {
    const motivo =
      (metodo !== 'codigo' && !ligados[metodo] && DESLIGADO[metodo]) ||
      (!queOServidorConfere.includes(metodo) && SEM_RAIZES)
    return motivo ? { canal: metodo, disponivel: false, motivo } : { canal: metodo, disponivel: true }
  })
