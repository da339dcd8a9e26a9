/*
 * Rules for switching environment, shared by screen and server: touching production, in or out,
 * takes an Admin and a reason.
 */
import type { AmbienteDoEsocial } from '@/cadastro/esocial/ambiente'
import { cuidaDoEsocial } from '@/cadastro/esocial/direitos'
import { type Ator, temPapel } from '@/sessao/permissoes/ator'

const mexeNaProducao = (de: AmbienteDoEsocial, para: AmbienteDoEsocial) => de === 'producao' || para === 'producao'

/**
 * Rehearsal to restrita needs a reason but no Admin; the way back needs neither.
 */
export const trocaPedeMotivo = (de: AmbienteDoEsocial, para: AmbienteDoEsocial): boolean =>
  mexeNaProducao(de, para) || para === 'restrita'

export const podeTrocarOAmbiente = (quem: Ator, de: AmbienteDoEsocial, para: AmbienteDoEsocial): boolean =>
  cuidaDoEsocial(quem) && (!mexeNaProducao(de, para) || temPapel(quem, 'Admin'))
