/*
 * Tells a sender which code channels, signing methods and link routes their own environment can
 * use now.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { enviaDocumentos } from '../direitos'
import { capacidadesDoAmbiente } from './capacidades'

export default funcao({
  entrada: z.object({}),
  quem: enviaDocumentos,
  executar: (_, contexto) => capacidadesDoAmbiente(contexto, contexto.ator.orgId),
})
