/*
 * Defines the agreement to receive payslips and other employment documents electronically: its
 * collection, its text and the shape of its record.
 */
import type { Instante } from '@nuvem/comum/valores'

export const COLECAO_ADESOES_CONTRACHEQUE = 'contracheques_adesao'
/**
 * Identifies the wording below; editing that text under the same value would put two wordings
 * under one version.
 */
export const VERSAO_DO_TERMO_DE_ADESAO = 'v2-2026-11'

export const TEXTO_DO_TERMO_DE_ADESAO =
  'Concordo em receber meus contracheques, recibos e demais documentos do contrato de trabalho pelo aplicativo ou pelo Portal do Colaborador, em formato eletrônico, e reconheço como minha a ciência que eu der aqui, registrada com o meu acesso, a data e a hora. Posso pedir a via em papel ao Departamento Pessoal a qualquer momento.'

/** Existir já é a concordância; o id é o `uid`. */
export interface AdesaoAoContracheque {
  id: string
  uid: string
  funcionarioId: string
  versao: string
  em: Instante
}
