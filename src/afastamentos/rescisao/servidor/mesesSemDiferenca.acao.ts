/*
 * Looks up, for one employee and one exit day, the months that lerSemDiferenca reports. The
 * settlement records are read first, then the organisation's legal base, and both go to that
 * reader together with today's date.
 */
import { z } from 'zod'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { umId } from '@/data/servidor/umId'
import { lerAcerto } from './lerAcerto'
import { lerSemDiferenca } from './lerSemDiferenca'

/** Para a página, que só lê o mês da saída. */
export default acaoDoEsocial({
  entrada: z.object({ funcionarioId: umId, desligamento: z.string().refine(ehDiaIso) }),
  async executar({ funcionarioId, desligamento }, { ator, banco }) {
    const raiz = `orgs/${ator.orgId}`
    const { registros } = await lerAcerto(banco, raiz, funcionarioId, desligamento)
    const [func] = registros.funcionarios
    // An id with no employee record gives an empty list, not an error.
    if (!func) return { meses: [] }
    const baseLegal = await baseDoAmbiente(banco, ator.orgId)
    const saida = { func, desligamento, hoje: hoje() }
    return { meses: await lerSemDiferenca(banco, raiz, registros, saida, baseLegal) }
  },
})
