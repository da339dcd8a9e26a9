import { contaNoMes } from '@/cadastro/situacaoDaPessoa'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { limparDocumento } from '@/data/texto/documento'
import { noContratoDoMes } from '@/folha/contrato/noContratoDoMes'
import { ambienteDoEsocial, type ConfigDoEsocial } from '../../ambiente'
import { bloqueioDaConvivencia } from '../../empregador/convivencia'
import { idsDoEmpregador } from '../../empregador/mesmoEmpregador'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import { vaiNoPeriodo } from '../demonstrativos'
import { mesDoPeriodo } from '../periodo'
import type { Periodo } from './lerPeriodo'

export interface OutroEstabelecimento extends Periodo {
  /** Este período dele sai por aqui, e não por outro sistema. */
  mandaDaqui: boolean
}

/** Os outros do mesmo CNPJ que o fechamento também fecha. Fora da produção, só os que estão no mesmo ambiente. */
export async function outrosEstabelecimentos(periodo: Periodo): Promise<OutroEstabelecimento[]> {
  const { banco, orgId, empresa, ambiente, perApur } = periodo
  const empresas = await banco.buscar<Empresa>(`orgs/${orgId}/empresas`)
  const ids = idsDoEmpregador(empresas, empresa.id)
  const outros: OutroEstabelecimento[] = []
  for (const outra of empresas) {
    if (!ids.includes(outra.id) || limparDocumento(outra.cnpj) === limparDocumento(empresa.cnpj)) continue
    const config = await banco.ler<ConfigDoEsocial>(`orgs/${orgId}/${COLECOES_DO_ESOCIAL.config}/${outra.id}`)
    const noMesmoAmbiente = ambienteDoEsocial(config) === ambiente
    const envio = { ambiente, esocialDaEmpresa: outra.esocial, codigo: 'S-1299', competencia: perApur }
    if (noMesmoAmbiente || ambiente === 'producao')
      outros.push({ ...periodo, empresa: outra, mandaDaqui: noMesmoAmbiente && !bloqueioDaConvivencia(envio) })
  }
  return outros
}

/** Se alguém do estabelecimento devia estar na folha do período. */
export async function temEmpregados({ banco, orgId, empresa, perApur }: Periodo): Promise<boolean> {
  const mes = mesDoPeriodo(perApur)
  return (await banco.buscar<Funcionario>(`orgs/${orgId}/funcionarios`)).some(ficha => {
    const deEntao = noContratoDoMes(ficha, mes)
    return deEntao.empresaId === empresa.id && contaNoMes(deEntao, mes, hoje()) && vaiNoPeriodo(ficha, perApur).vai
  })
}
