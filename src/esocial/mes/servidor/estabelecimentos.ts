/*
 * Answers two questions about closing a period: which other establishments of the employer close
 * along with it, and whether an establishment has anyone who should be on its payroll. The second
 * starts from the employee records, takes out those paid by another empresa, and keeps those who
 * belonged here in that period. For an annual period it also requires a right to some share of the
 * 13th salary.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import { lerComLinhas } from '@nuvem/servidor/linhas'
import { leitorDosAfastados } from '@/afastamentos/decimo/afastadaNoAno'
import { lerAfastados } from '@/afastamentos/decimo/servidor/lerDecimo'
import { idsDoEmpregador } from '@/cadastro/empresas/mesmoEmpregador'
import { ambienteDoEsocial, type ConfigDoEsocial } from '@/cadastro/esocial/ambiente'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { limparDocumento } from '@/data/texto/documento'
import { avosDoDecimo } from '@/folha/decimo/avos'
import { DECIMO_COM_LINHAS, type DecimoFechado, parcelasFechadas } from '@/folha/decimo/decimoFechado'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS } from '@/folha/folhaFechada'
import { bloqueioDaConvivencia } from '../../empregador/convivencia'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import { naFolhaDoPeriodo } from '../naFolhaDoPeriodo'
import { ehAnual } from '../periodo'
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
    // Comparing cleaned CNPJs leaves out the empresa itself and any other record registered under
    // the same number.
    if (!ids.includes(outra.id) || limparDocumento(outra.cnpj) === limparDocumento(empresa.cnpj)) continue
    const config = await banco.ler<ConfigDoEsocial>(`orgs/${orgId}/${COLECOES_DO_ESOCIAL.config}/${outra.id}`)
    const noMesmoAmbiente = ambienteDoEsocial(config) === ambiente
    const envio = { ambiente, esocialDaEmpresa: outra.esocial, codigo: 'S-1299', competencia: perApur }
    // In 'producao' an establishment set to another ambiente is still listed, but with mandaDaqui
    // false; elsewhere it is dropped.
    if (noMesmoAmbiente || ambiente === 'producao')
      outros.push({ ...periodo, empresa: outra, mandaDaqui: noMesmoAmbiente && !bloqueioDaConvivencia(envio) })
  }
  return outros
}

async function pagosPorOutraEmpresa({ banco, orgId, empresa, perApur }: Periodo): Promise<Set<string>> {
  const anual = ehAnual(perApur)
  // NaN for a monthly period, which does no harm because ano is read only in the annual branch.
  const ano = Number(perApur)
  const buscar = <T>(colecao: string, ...filtros: Filtro[]) => banco.buscar<T>(`orgs/${orgId}/${colecao}`, { filtros })
  // A monthly payroll that was reopened doesn't count as paid; its people may still be expected
  // here.
  const fechadas = anual
    ? parcelasFechadas(await buscar<DecimoFechado>(DECIMO_COM_LINHAS.colecao, ['ano', '==', ano]), ano, 'anual')
    : (await buscar<CabecalhoDaFolha>(FOLHA_COM_LINHAS.colecao, ['competencia', '==', perApur])).filter(
        ({ reabertaEm }) => !reabertaEm,
      )
  const pagos = new Set<string>()
  for (const { id, empresaId } of fechadas) {
    // Payrolls of this empresa can't excuse its own people, and one without an empresaId can't be
    // attributed to another.
    if (!empresaId || empresaId === empresa.id) continue
    const folha = anual
      ? await lerComLinhas(banco, orgId, DECIMO_COM_LINHAS, id)
      : await lerComLinhas(banco, orgId, FOLHA_COM_LINHAS, id)
    // The headers found above don't carry the lines, so each payroll is loaded in full to learn
    // who is on it.
    for (const { funcionarioId } of folha?.linhas ?? []) pagos.add(funcionarioId)
  }
  return pagos
}

/** O 13º de quem passou o ano no INSS é dele, e não está na folha. */
async function alguemTemAvo({ banco, orgId, perApur }: Periodo, fichas: readonly Funcionario[]): Promise<boolean> {
  const ano = Number(perApur)
  const ids = fichas.map(({ id }) => id)
  // Leaves are read once for all the fichas, and the reader is then asked person by person.
  const afastadaEm = leitorDosAfastados(await lerAfastados(banco, orgId, ano, ids))
  return fichas.some(ficha => {
    const contrato = { ano, admissao: ficha.admissao, desligamento: dataDaSaida(ficha) }
    // One person with at least one avo is enough; if leave leaves everybody at zero, there is no
    // annual payroll to wait for.
    return avosDoDecimo({ ...contrato, ...afastadaEm(ficha.id, contrato) }).avos > 0
  })
}

/** Se alguém do estabelecimento devia estar na folha do período. Sem ninguém ela não se fecha, e não há o que esperar. */
export async function temEmpregados(periodo: Periodo): Promise<boolean> {
  const { banco, orgId, empresa, perApur } = periodo
  const pagos = await pagosPorOutraEmpresa(periodo)
  const fichas = (await banco.buscar<Funcionario>(`orgs/${orgId}/funcionarios`)).flatMap(ficha => {
    // Someone already paid elsewhere is not expected here. For the rest, the empresaId compared is
    // that of the record returned for the period, not the one on the ficha read now, so a person
    // who has since moved counts where they were.
    const deEntao = pagos.has(ficha.id) ? null : naFolhaDoPeriodo(ficha, perApur, hoje())
    return deEntao?.empresaId === empresa.id ? deEntao : []
  })
  // A monthly period needs only one person left in the list.
  return ehAnual(perApur) ? alguemTemAvo(periodo, fichas) : fichas.length > 0
}
