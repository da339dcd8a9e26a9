/*
 * Keeps in each maternity leave, as variaveisAntes, what the person was paid beyond salary in the
 * months its average comes from. It runs on two events: a new leave, which is worked out alone,
 * and a written monthly payroll, which makes it look for the leaves that count that month. Both
 * end in refazer, which reads the payrolls again and redoes the whole list, so running it twice
 * gives the same result.
 */
import { iguais } from '@nuvem/comum/consulta'
import type { LinhaGuardada } from '@nuvem/comum/linhas'
import type { Banco } from '@nuvem/servidor/banco'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { type Mes, proximaCompetencia } from '@/data/calendario/dias'
import type { EscalaZerada } from '@/escalas/tipos'
import { comAsLinhasLidas } from '../../calculo/registrosDaFolha'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS, type LinhaDaFolhaFechada } from '../../folhaFechada'
import { mesesDaMedia, variaveisPagas } from '../mediaDaLicenca'

async function refazer(banco: Banco, raiz: string, { id, funcionarioId, inicio }: EscalaZerada): Promise<void> {
  const caminho = `${raiz}/escalas_zeradas/${id}` as const
  await banco.transacao(async t => {
    const meses = mesesDaMedia(inicio)
    const [licenca, fechadas, linhas] = await Promise.all([
      t.ler(caminho),
      t.buscar<CabecalhoDaFolha>(`${raiz}/${FOLHA_COM_LINHAS.colecao}`, { filtros: [['competencia', 'in', meses]] }),
      t.buscar<LinhaGuardada<LinhaDaFolhaFechada> & { id: string }>(`${raiz}/${FOLHA_COM_LINHAS.linhas}`, {
        filtros: [
          ['funcionarioId', '==', funcionarioId],
          ['competencia', 'in', meses],
        ],
      }),
    ])
    const variaveisAntes = variaveisPagas(comAsLinhasLidas(fechadas, linhas), funcionarioId)
    // A leave that no longer exists is left alone, and an equal list is not written again.
    if (licenca && !iguais(licenca.variaveisAntes ?? [], variaveisAntes)) t.atualizar(caminho, { variaveisAntes })
  })
}

const ehLicenca = ({ motivo, canceladoEm }: Partial<EscalaZerada>) => motivo === 'maternidade' && !canceladoEm

/** As licenças que começaram nos meses seguintes a este. */
async function licencasQueOContam(banco: Banco, raiz: string, competencia: Mes): Promise<EscalaZerada[]> {
  // For 2026-03 the search starts at 2026-04-01; the months of each leave then decide, since some
  // begin too late to count it.
  const porAcabar = await banco.buscar(`${raiz}/escalas_zeradas`, {
    filtros: [['fimBusca', '>=', `${proximaCompetencia(competencia)}-01`]],
  })
  return porAcabar.filter(uma => ehLicenca(uma) && mesesDaMedia(uma.inicio).includes(competencia))
}

/** A folha de um mês da licença não lê as de meio ano antes: o que elas pagaram à pessoa fica com o período dela. */
export default gatilho<EscalaZerada | CabecalhoDaFolha>({
  colecao: ['escalas_zeradas', FOLHA_COM_LINHAS.colecao],
  // Updates to a leave do not pass, and so the write made by refazer does not call this again.
  quando: ({ antes, depois }) => !!depois && ('competencia' in depois || (!antes && ehLicenca(depois))),
  async executar({ ambiente, depois }, { banco }) {
    const raiz = `orgs/${ambiente}`
    if (!depois) return
    const licencas = 'competencia' in depois ? await licencasQueOContam(banco, raiz, depois.competencia) : [depois]
    for (const licenca of licencas) await refazer(banco, raiz, licenca)
  },
})
