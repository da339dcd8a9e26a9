/*
 * Counts the freelancers who worked by the day in a month and turns the count into a single
 * warning for the monthly closing. Event presences and extras at posts are read separately, each
 * filtered by the same company test, and both yield one key per person: the CPF digits, or the
 * record id when there is no CPF. A Set over the two lists then counts someone found in both only
 * once. Annual periods and months without such work give an empty list.
 */
import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import type { PendenciaDoEvento } from '@/cadastro/esocial/pendencia'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { empresaDaOperacao, passaNaEmpresa } from '@/data/empresa/escopo'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Ler } from '@/data/leituras/colecoes'
import { leitorDoAmbiente } from '@/data/servidor/leitorDoAmbiente'
import { soDigitos } from '@/data/texto/basico'
import { pagaODia } from '@/escalas/extras/extra'
import { diariaConta } from '@/eventos/pagamentoDaPresenca'
import { quemPagou } from '@/eventos/remessas/comprovante'
import { ehAnual, nomeDoPeriodo } from '../periodo'
import type { Periodo } from './lerPeriodo'

/**
 * Both ends are inclusive: "2025-02" covers the 1st up to the last day of February.
 */
const osDoMes = (mes: Mes): Filtro[] => [
  ['data', '>=', `${mes}-01`],
  ['data', '<=', ultimoDiaDoMes(mes)],
]

/**
 * Drops null and empty ids and repeats, so [null, 'a', 'a'] asks for 'a' alone.
 */
const osDestes = (ids: readonly (string | null | undefined)[]): Filtro => [
  CAMPO_ID,
  'in',
  [...new Set(ids.filter(id => !!id))],
]

type DaEmpresa = (empresaId: string | null | undefined) => boolean

/** Quem é MEI declara-se a si próprio. O que ainda não se pagou pode vir a sair de qualquer das empresas. */
async function emEventos(ler: Ler, mes: Mes, daEmpresa: DaEmpresa): Promise<string[]> {
  const presencas = await ler('eventos_presencas', ...osDoMes(mes))
  // With no presences, the four reads below are skipped.
  if (!presencas.length) return []
  const noites = mapaPorId(await ler('eventos_em_lista', osDestes(presencas.map(um => um.eventoId))))
  const remessas = mapaPorId(await ler('eventos_remessas', osDestes(presencas.map(um => um.remessaId))))
  const fiscais = mapaPorId(await ler('prestadores_fiscal', osDestes(presencas.map(um => um.prestadorId))))
  const empresas = await ler('empresas')
  return presencas.flatMap(presenca => {
    const { eventoId, remessaId, prestadorId, cpf } = presenca
    const noite = noites.get(eventoId)
    // A presence without a remittance goes in as an empty object, so the payer may come out
    // undefined; daEmpresa then decides on an undefined id.
    const pagadora = quemPagou(remessas.get(remessaId ?? '') ?? {}, empresas, null)
    // A presence whose event was not found is not counted, while a missing fiscal record counts as
    // not being MEI, so the person stays in the warning.
    const conta = noite && diariaConta(noite, presenca) && !fiscais.get(prestadorId)?.ehMei
    // flatMap makes the empty array vanish and keeps the string. A CPF with no digits becomes '',
    // which is why || falls through to the id.
    return conta && daEmpresa(pagadora?.id) ? soDigitos(cpf) || prestadorId : []
  })
}

async function emPostos(ler: Ler, mes: Mes, daEmpresa: DaEmpresa): Promise<string[]> {
  const doMes = await ler('extras', ...osDoMes(mes))
  // Filtered in memory before the other reads, so a month without daily freelancers costs one
  // query.
  const extras = doMes.filter(extra => extra.vinculo === 'freelancer' && pagaODia(extra))
  if (!extras.length) return []
  const postos = mapaPorId(await ler('postos'))
  const contratos = await ler('contratos')
  const fichas = mapaPorId(await ler('funcionarios', osDestes(extras.map(um => um.funcionarioId))))
  // The company comes from the operation, through post and contract, and not from the person's own
  // record.
  return extras
    .filter(extra => daEmpresa(empresaDaOperacao(extra, postos, contratos)))
    .map(({ funcionarioId }) => soDigitos(fichas.get(funcionarioId)?.cpf) || funcionarioId)
}

/** Quem os declara é o contador, e sem eles a guia parece completa. Só se diz quantos são: quanto receberam, nem todos podem ver. */
export async function avisoDeQuemTrabalhouPorDiaria(
  { banco, orgId, perApur }: Periodo,
  empresas: readonly string[],
): Promise<PendenciaDoEvento[]> {
  // The queries below build dates from a month, which an annual period doesn't have.
  if (ehAnual(perApur)) return []
  const ler = leitorDoAmbiente(banco, orgId)
  // One matching company is enough for the id to pass.
  const daEmpresa: DaEmpresa = id => empresas.some(empresa => passaNaEmpresa(id, empresa))
  const cpfs = [...(await emEventos(ler, perApur, daEmpresa)), ...(await emPostos(ler, perApur, daEmpresa))]
  // Three presences and two extras under the same CPF make five keys but count as 1.
  const quantos = new Set(cpfs).size
  if (!quantos) return []
  const [quem, receberam, deles] =
    quantos === 1
      ? ['1 freelancer trabalhou', 'recebeu', 'dele']
      : [`${quantos} freelancers trabalharam`, 'receberam', 'deles']
  const aviso: PendenciaDoEvento = {
    chave: 'mes.freelancers',
    gravidade: 'atencao',
    oQueFalta: `${quem} por diária em ${nomeDoPeriodo(perApur)}: o que ${receberam} (S-1200, categoria 701) não sai daqui, e a guia vem sem o INSS ${deles} e o da empresa. Combine com o contador.`,
  }
  return [aviso]
}
