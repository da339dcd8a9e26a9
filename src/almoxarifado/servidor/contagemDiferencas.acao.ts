/*
 * Shows the differences of a count that awaits approval to someone who may decide it. It uses the
 * same calculation as the conclusion.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { podeDecidirContagem } from '../saldos/contagem'
import { acaoDoAlmoxarifado } from './acao'
import { linhasComDiferencas, naContagem } from './contagemNaMesa'

export default acaoDoAlmoxarifado({
  entrada: z.object({ contagemId: umId }),
  executar: ({ contagemId }, contexto) =>
    naContagem(contexto, contagemId, async naMesa => {
      const { contagem, quem, ajusta } = naMesa
      // Enquanto recebe números, ninguém sabe o que o sistema espera.
      if (!contagem.aguardandoAprovacao || !podeDecidirContagem(contagem, quem, ajusta))
        throw new ErroDaNuvem(
          'permission-denied',
          'Só quem decide a contagem vê as diferenças, depois de ela ser enviada.',
        )
      // Nothing is saved here: mudar is not called, and the conclusion calculates again, so its
      // figures may differ from these.
      return { linhas: await linhasComDiferencas(naMesa) }
    }),
})
