import { setImmediate as darAVez } from 'node:timers/promises'
import { agoraEmISO } from '@/data/calendario/fuso'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import type { ParametrosDoDp } from '@/folha/parametros'
import { encargosDaEmpresa } from '@/folha/parametros/encargos'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import { semIndefinidos } from '../../eventos/servidor/mesa'
import type { TotalizadorDoEsocial } from '../../tipos'
import type { CompetenciaDoEsocial } from '../competencia'
import { registroDoPeriodo } from '../conferirPeriodo'
import type { DadosDoPeriodo } from '../periodo'
import { daEmpresa, lerPeriodo, type Periodo } from './lerPeriodo'

/** Refaz a situação e a conferência do período. De duas que se cruzam, fica a que leu por último. */
export async function atualizarCompetencia(
  periodo: Periodo,
  lido?: { dados: DadosDoPeriodo; em: string } & Pick<CompetenciaDoEsocial, 'retidos'>,
): Promise<void> {
  const { banco, orgId, ambiente, perApur } = periodo
  const { em, dados } = lido ?? { em: agoraEmISO(), dados: await lerPeriodo(periodo) }
  const totalizadores = await daEmpresa<TotalizadorDoEsocial>(
    periodo,
    COLECOES_DO_ESOCIAL.totalizadores,
    ['competencia', '==', perApur],
    ['ambiente', '==', ambiente],
  )
  const encargos = encargosDaEmpresa(
    [dados.empresa],
    await banco.ler<ParametrosDoDp>(`orgs/${orgId}/config/dp`),
    dados.empresa.id,
  )
  const baseLegal = await baseDoAmbiente(banco, orgId)
  await darAVez()
  const { id, ...registro } = registroDoPeriodo({ ...dados, totalizadores, encargos, baseLegal }, ambiente, em)
  const caminho = `orgs/${orgId}/${COLECOES_DO_ESOCIAL.competencias}/${id}`
  await darAVez()
  await banco.transacao(async t => {
    const anterior = await t.ler<CompetenciaDoEsocial>(caminho)
    if (anterior && (anterior.atualizadaEm ?? '') > em) {
      // Só quem gerou sabe dos retidos, por mais velha que seja a sua leitura.
      if (lido?.retidos) t.gravar(caminho, { ...anterior, retidos: lido.retidos })
      return
    }
    const retidos = registro.situacao === 'fechada' ? undefined : (lido?.retidos ?? anterior?.retidos)
    // Reabrir a folha aqui não muda o que o governo cobra do mês fechado.
    const guardada = registro.situacao === 'fechada' ? anterior?.conferencia : undefined
    t.gravar(caminho, semIndefinidos({ ...registro, retidos, conferencia: registro.conferencia ?? guardada }))
  })
}
