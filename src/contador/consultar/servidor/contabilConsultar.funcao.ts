/*
 * Answers an accountant's consultation of one company and month: invoices, expenses or payroll.
 * Invoices and expenses come from the month's book, while the payroll takes its own path, which
 * finds the lines of that company, asks whether the salaries are released to this accountant and
 * records the viewing before returning them. The tables themselves are built by the pure functions
 * of consultas.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { lerComLinhas } from '@nuvem/servidor/linhas'
import { z } from 'zod'
import { empresaNoMes } from '@/cadastro/contrato/empresaDeOrigem'
import type { Funcionario } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { umId } from '@/data/servidor/umId'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS, folhaFechadaVigente, soDizOQueSePagou } from '@/folha/folhaFechada'
import { ehContadorAdmitido } from '../../direitos'
import { lerLivroDoMes } from '../../exportar/servidor/lerLivroDoMes'
import { conferirEmpresa, funcaoDaCentral } from '../../servidor/funcaoDaCentral'
import { anotarNaCentral } from '../../servidor/trilhaDaCentral'
import { umMes } from '../../servidor/umMes'
import { type AcessoDoContador, CONFIG_DA_CENTRAL, CONFIG_GERAL, type ConfigDaCentral, VINCULOS } from '../../tipos'
import { type Consulta, consultaDaFolha, consultaDasDespesas, consultaDasFaturas } from '../consultas'
import { quemVeOsSalarios } from '../liberacao'

/**
 * Returns the payroll lines of this company alone, or an empty list when no payroll is in force
 * for the month.
 */
async function linhasDaEmpresa({ banco, ator: { orgId } }: Contexto, empresaId: string, competencia: Mes) {
  const fechadas = await banco.buscar<CabecalhoDaFolha>(`orgs/${orgId}/${FOLHA_COM_LINHAS.colecao}`, {
    filtros: [['competencia', '==', competencia]],
  })
  const vigente = folhaFechadaVigente(fechadas, competencia, empresaId)
  const folha = vigente && (await lerComLinhas(banco, orgId, FOLHA_COM_LINHAS, vigente.id))
  // The lines go out whole when the payroll belongs to a company or the organization has a single
  // one. The count stands last in the condition, so it is queried only when the earlier tests have
  // not settled the matter.
  if (!folha || folha.empresaId || (await banco.contar(`orgs/${orgId}/empresas`)) === 1) return folha?.linhas ?? []
  // Fechada de uma vez para todas as empresas, traz gente das que este contador não atende.
  const quadro = await banco.buscar<Funcionario>(`orgs/${orgId}/funcionarios_quadro`, {
    filtros: [[CAMPO_ID, 'in', folha.linhas.map(({ funcionarioId }) => funcionarioId)]],
  })
  // Uses the company each employee belonged to in that month, so a later transfer does not move an
  // old payroll. A line whose employee record was not found is left out.
  const daEmpresa = new Set(quadro.flatMap(ficha => (empresaNoMes(ficha, competencia) === empresaId ? ficha.id : [])))
  return folha.linhas.filter(({ funcionarioId }) => daEmpresa.has(funcionarioId))
}

async function consultarFolha(contexto: Contexto, empresaId: string, competencia: Mes): Promise<Consulta> {
  const { banco, ator } = contexto
  // Lines that soDizOQueSePagou picks out are removed before the test for emptiness, so a payroll
  // made up of nothing else is answered as not closed.
  const linhas = (await linhasDaEmpresa(contexto, empresaId, competencia)).filter(linha => !soDizOQueSePagou(linha))
  if (!linhas.length) return { tabelas: [], aviso: `A folha de ${mesBr(competencia)} desta empresa não está fechada.` }
  const raiz = `orgs/${ator.orgId}`
  const [config, vinculos] = await Promise.all([
    banco.ler<ConfigDaCentral>(`${raiz}/${CONFIG_DA_CENTRAL}/${CONFIG_GERAL}`),
    banco.buscar<AcessoDoContador>(`${raiz}/${VINCULOS}`),
  ])
  // Without a configuration, or without an entry for this company, the argument is undefined and
  // the default of quemVeOsSalarios keeps the salaries closed.
  const liberados = quemVeOsSalarios(config?.salarioIndividual?.[empresaId], vinculos, empresaId, Date.now())
  // A release in force is not enough: the person asking must be among those who see it. Someone
  // who arrived after it still gets the totals.
  const comAsPessoas = !!liberados?.veem.some(({ uid }) => uid === ator.uid)
  // The record is written and awaited before the salaries are returned. If the write fails the
  // call fails with it, so nobody receives the amounts without leaving a trace.
  if (comAsPessoas) {
    const lote = banco.lote()
    anotarNaCentral(lote, ator, { acao: 'ver-salarios', empresaId, alvo: `Folha de ${mesBr(competencia)}` })
    await banco.escrever(lote)
  }
  return consultaDaFolha(linhas, comAsPessoas)
}

export default funcaoDaCentral({
  entrada: z.object({ empresaId: umId, competencia: umMes, assunto: z.enum(['faturas', 'despesas', 'folha']) }),
  quem: ehContadorAdmitido,
  async executar({ empresaId, competencia, assunto }, contexto): Promise<Consulta> {
    // Comes before any reading of the subject, so an error thrown here ends the call with no data
    // loaded.
    await conferirEmpresa(contexto, empresaId)
    // The payroll leaves early because it does not use the month's book, which would be read for
    // nothing.
    if (assunto === 'folha') return consultarFolha(contexto, empresaId, competencia)
    const livro = await lerLivroDoMes(contexto.banco, contexto.ator.orgId, empresaId, competencia)
    return assunto === 'faturas' ? consultaDasFaturas(livro) : consultaDasDespesas(livro)
  },
})
