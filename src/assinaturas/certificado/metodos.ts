/*
 * Holds what the signing screens share about methods: the shape of a finished signature, the texts
 * shown for each method and the places a certificate can live.
 */
import { CONTA_DO_GOVERNO } from '../envelope/governo'
import type { ComoFoiDigital, MetodoDeAssinatura } from '../tipos'

/** A assinatura digital que acaba de entrar no documento. */
export interface DigitalFeita {
  titular: string
  ac?: string
  como: ComoFoiDigital
}

/**
 * The Record type turns a method without texts into a compile error; EscolhaDoMetodo reads its
 * entry without checking.
 */
export const TEXTOS_DO_METODO: Readonly<Record<MetodoDeAssinatura, { nome: string; ajuda: string }>> = {
  codigo: {
    nome: 'Assinatura eletrônica',
    ajuda: 'Você desenha ou digita o seu nome. O código que confirmou prova que é você.',
  },
  certificado: {
    nome: 'Certificado digital',
    ajuda: 'Com o seu e-CPF da ICP-Brasil: em arquivo, em nuvem, cartão ou token.',
  },
  govbr: {
    nome: `Conta ${CONTA_DO_GOVERNO}`,
    ajuda: 'No assinador do governo, de graça. Precisa de uma conta prata ou ouro.',
  },
}

export type LugarDoCertificado = 'arquivo' | 'nuvem' | 'programa'
