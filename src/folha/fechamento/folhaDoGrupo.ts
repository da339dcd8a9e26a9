/*
 * Works out which companies belong in a month's payroll, which of them still have to close it, and
 * what the closed ones paid. The callers pass in the companies, the closed payroll headers and the
 * month, and nothing is stored here. Whether a company owes the month depends on its state on two
 * days of that month, not on its state today. Amounts come from closed headers alone, so a company
 * still open appears in the summary with zeros. The other functions turn headcounts and a missing
 * CNPJ into text for the user.
 */
import { empresasAtivas } from '@/cadastro/empresas/empresasAtivas'
import type { Empresa } from '@/cadastro/tipos'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaDeReferencia } from '@/data/calendario/periodoDeApuracao'
import { agruparPor } from '@/data/empresa/agruparPor'
import { type ComPassado, naData } from '@/data/passado/passado'
import { compararTexto, pluralizar } from '@/data/texto/basico'
import { formatarCnpj, limparDocumento } from '@/data/texto/documento'
import { type CabecalhoDaFolha, folhaFechadaVigente, idDaFolhaFechada, pessoasDaFolha } from '../folhaFechada'

type EmpresaDoGrupo = Pick<Empresa, 'id' | 'nome' | 'ativo' | 'anteriores'> & { cnpj?: string | null }

/** A que fecha no dia 31 ainda deve a folha do mês; a que fecha no dia 4 pagou a todos no termo de rescisão. */
export const temFolhaNoMes = (empresa: Pick<Empresa, 'ativo'> & ComPassado, mes: Mes): boolean =>
  [diaDeReferencia(mes), ultimoDiaDoMes(mes)].some(dia => naData(empresa, dia).ativo !== false)

/** As que devem a folha do mês, e a que já a fechou sem a dever: o que se pagou continua à vista. */
export const empresasNaFolhaDoMes = <E extends Pick<Empresa, 'id' | 'ativo'> & ComPassado>(
  empresas: readonly E[],
  fechadas: readonly Pick<CabecalhoDaFolha, 'id'>[],
  mes: Mes,
): E[] =>
  empresas.filter(
    empresa => temFolhaNoMes(empresa, mes) || fechadas.some(({ id }) => id === idDaFolhaFechada(mes, empresa.id)),
  )

/**
 * Only the length left after cleaning is tested: any 14 characters pass, and check digits are not
 * looked at.
 */
export const temCnpj = (empresa: Pick<EmpresaDoGrupo, 'cnpj'>): boolean => limparDocumento(empresa.cnpj).length === 14

/** As que devem a folha do mês e não a fecharam. Num grupo, a que não tem CNPJ não tem folha própria. */
export function empresasPorFechar<E extends Pick<EmpresaDoGrupo, 'id' | 'ativo' | 'cnpj'> & ComPassado>(
  empresas: readonly E[],
  fechadas: readonly CabecalhoDaFolha[],
  mes: Mes,
): E[] {
  // Unlike empresasNaFolhaDoMes, this does not bring back a company that closed without owing the
  // month, since it has nothing left to close.
  const devem = empresas.filter(empresa => temFolhaNoMes(empresa, mes))
  const comCnpj = devem.filter(temCnpj)
  // The fallback to devem is for when no company that owes the month has a CNPJ; without it, such
  // a group could close nothing. It is decided before the closed ones are removed: with A (CNPJ,
  // already closed) and B (no CNPJ), the result is empty and B does not come back.
  return (comCnpj.length ? comCnpj : devem).filter(({ id }) => !folhaFechadaVigente(fechadas, mes, id))
}

export function pessoasPorEmpresa(
  pessoas: readonly { empresaId?: string | null }[],
  empresas: readonly EmpresaDoGrupo[],
) {
  // Null, missing and blank ids share one key, left out of porEmpresa and returned as semEmpresa.
  // An id with no matching company keeps its own row under a placeholder name, so the parts still
  // add up to everyone.
  const grupos = agruparPor(pessoas, pessoa => pessoa.empresaId?.trim() ?? '')
  const porEmpresa = [...grupos]
    .filter(([empresaId]) => empresaId)
    .map(([empresaId, gente]) => ({
      empresaId,
      nome: empresas.find(({ id }) => id === empresaId)?.nome ?? 'empresa não encontrada',
      pessoas: gente.length,
    }))
    .sort((a, b) => b.pessoas - a.pessoas || compararTexto(a.nome, b.nome))
  return { porEmpresa, semEmpresa: grupos.get('')?.length ?? 0 }
}

/**
 * Null when there are fewer than two parts, as a sum of one would only repeat the total. With 7
 * people in Alfa and 5 without a company, the right side reads "7 Alfa + 5 sem empresa no
 * cadastro". The total comes from the caller and is not checked against the parts.
 */
export function resumoDaContaDePessoas(
  total: number,
  { porEmpresa, semEmpresa }: ReturnType<typeof pessoasPorEmpresa>,
): string | null {
  const partes = porEmpresa.map(({ pessoas, nome }) => `${pessoas} ${nome}`)
  if (semEmpresa) partes.push(`${semEmpresa} sem empresa no cadastro`)
  return partes.length < 2 ? null : `${pluralizar(total, 'pessoa', 'pessoas')} = ${partes.join(' + ')}`
}

interface Somas {
  pessoas: number
  liquidoCentavos: number
  custoCentavos: number
}

export interface EmpresaNoResumo extends Somas {
  empresaId: string
  nome: string
  cnpj: string
  /**
   * Stays true on a row whose amounts are zero because the same closing was already counted on an
   * earlier row.
   */
  fechada: boolean
  fechadaEm: string | null
}

export interface ResumoDaFolhaDoGrupo extends Somas {
  empresas: EmpresaNoResumo[]
  /**
   * Counts closed rows, not closings: one closing that covers three companies counts as 3.
   */
  fechadas: number
}

export function resumoDaFolhaDoGrupo(mes: {
  empresas: readonly EmpresaDoGrupo[]
  fechadas: readonly CabecalhoDaFolha[]
  competencia: Mes
}): ResumoDaFolhaDoGrupo {
  // O fechamento de todas as empresas vale para cada uma, mas soma uma vez só.
  const somados = new Set<string>()
  const daFolha = empresasNaFolhaDoMes(mes.empresas, mes.fechadas, mes.competencia)
  const empresas = daFolha.flatMap((empresa): EmpresaNoResumo | [] => {
    const fechada = folhaFechadaVigente(mes.fechadas, mes.competencia, empresa.id)
    // A company without a CNPJ is dropped only while it has no closing; once closed, it stays
    // visible with what it paid.
    if (!fechada && !temCnpj(empresa)) return []
    // The first company in input order carries the amounts of a shared closing. If one closing of
    // 90000 covers three companies, the rows show 90000, 0 and 0, and the total is 90000 instead
    // of 270000.
    const aSomar = fechada && !somados.has(fechada.id) ? fechada : null
    if (aSomar) somados.add(aSomar.id)
    return {
      empresaId: empresa.id,
      nome: empresa.nome,
      cnpj: empresa.cnpj ?? '',
      fechada: !!fechada,
      fechadaEm: fechada?.fechadaEm ?? null,
      pessoas: (aSomar && pessoasDaFolha(aSomar)) ?? 0,
      liquidoCentavos: aSomar?.totalLiquidoCentavos ?? 0,
      custoCentavos: aSomar?.totalCustoCentavos ?? 0,
    }
  })
  const soma = (campo: keyof Somas) => empresas.reduce((total, empresa) => total + empresa[campo], 0)
  return {
    empresas,
    fechadas: empresas.filter(({ fechada }) => fechada).length,
    pessoas: soma('pessoas'),
    liquidoCentavos: soma('liquidoCentavos'),
    custoCentavos: soma('custoCentavos'),
  }
}

export function avisoDaEmpresaSemCnpj(empresa: EmpresaDoGrupo, empresas: readonly EmpresaDoGrupo[]): string {
  const base = `"${empresa.nome}" não tem CNPJ no cadastro. É a empresa criada junto com o ambiente, com o nome dele, para o sistema ter um emitente desde o primeiro dia — e a folha e o eSocial são por CNPJ, então ela não tem folha própria.`
  // Suggests only other active companies that have a CNPJ; with none to offer, the message asks
  // for the CNPJ to be registered instead.
  const outras = empresasAtivas(empresas).filter(outra => outra.id !== empresa.id && temCnpj(outra))
  if (!outras.length) return `${base} Cadastre o CNPJ em Administração → Empresas.`
  const lista = outras.map(({ nome, cnpj }) => `${nome} (${formatarCnpj(cnpj)})`).join('; ')
  return `${base} As empresas do grupo com CNPJ: ${lista}. Escolha uma delas; se esta não vai ser usada, um administrador pode desativá-la em Administração → Empresas.`
}
