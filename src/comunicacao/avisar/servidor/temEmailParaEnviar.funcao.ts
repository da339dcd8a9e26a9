import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { temPapel } from '@/sessao/permissoes/ator'
import { FOLHA } from '@/sessao/permissoes/conjuntos'
import { temComoEnviar } from './contasDoAmbiente'

/** Para a tela que só no fim mandaria um e-mail. */
export default funcao({
  entrada: z.object({}),
  quem: quem => temPapel(quem, ...FOLHA),
  executar: (_, contexto) => temComoEnviar(contexto, contexto.ator.orgId),
})
