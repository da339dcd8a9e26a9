/*
 * Finds the expenses that bank lines created and that turn out to be salaries or advances of one
 * payroll month and company. Candidates come from the expenses' payment dates, are narrowed by the
 * stamp of the line that created them, and are then matched by day, amount and, where known,
 * employee against what payroll owed.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { ehDiaIso, ehMes, somarDias } from '@/data/calendario/dias'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import type { Despesa } from '@/data/lancamentos/despesa'
import { soDigitos } from '@/data/texto/basico'
import { formatarCpf } from '@/data/texto/documento'
import { devidoNoDia } from '@/folha/pagamentos/devidoNoDia'
import { DIAS_DE_ATRASO, lerDevidos } from '@/folha/pagamentos/lerDevidos'
import { buscarAoAlcance } from '@/folha/pagamentos/servidor/buscarAoAlcance'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { carimboDaLinha } from '../../casar/carimbos'
import { tituloCancelado } from '../../casar/titulo'
import { documentoDoMemo } from '../memo'

/** As despesas que uma linha do banco criou, e que são o salário ou o adiantamento de uma folha ainda por lançar. */
export default funcao({
  entrada: z.object({
    competencia: z.string().refine(ehMes),
    empresaId: z.string().nullable(),
    pagamentoEm: z.string().refine(ehDiaIso),
  }),
  quem: ator => leColecaoInteira('folhas_fechadas', ator),
  async executar({ competencia, empresaId, pagamentoEm }, { banco, ator }): Promise<Despesa[]> {
    const buscar = buscarAoAlcance(banco, ator)
    // One period bounds both the expenses and the debts, so they can be matched. For competencia
    // 2026-05 it opens on 2026-05-01 and runs DIAS_DE_ATRASO days past the payment day.
    const periodo = { de: `${competencia}-01`, ate: somarDias(pagamentoEm, DIAS_DE_ATRASO) }
    const criadas = await buscar<Despesa>(
      'despesas',
      ['dataPagamento', '>=', periodo.de],
      ['dataPagamento', '<=', periodo.ate],
      ['criadoPelaLinha', '!=', null],
    )
    const linhas = criadas.flatMap(despesa => {
      const carimbo = carimboDaLinha(despesa, despesa.criadoPelaLinha!)
      if (!carimbo || tituloCancelado(despesa)) return []
      const { tipo, digitos } = documentoDoMemo(carimbo.memo) ?? {}
      // A company's document rules a line out, while a memo with no document stays in with `cpf`
      // undefined and is judged by day and amount.
      return tipo === 'CNPJ' ? [] : { despesa, data: carimbo.em, cpf: digitos }
    })
    if (!linhas.length) return []
    // The query asks for both spellings of a CPF, bare digits and punctuated. The map below is
    // keyed by digits alone, so either stored form is found again.
    const cpfs = [...new Set(linhas.flatMap(({ cpf }) => (cpf ? [cpf, formatarCpf(cpf)] : [])))]
    const fichas = cpfs.length ? await buscar<{ id: string; cpf: string }>('funcionarios', ['cpf', 'in', cpfs]) : []
    const deQuem = new Map(fichas.map(({ id, cpf }) => [soDigitos(cpf), id]))
    const devidosNoDia = devidoNoDia(await lerDevidos(buscar, periodo))
    return linhas.flatMap(({ despesa, data, cpf }) => {
      // A CPF without an employee record belongs to someone else. Dropping it here keeps it from
      // being matched as if the line named nobody.
      if (cpf && !deQuem.has(cpf)) return []
      const funcionarioId = cpf && deQuem.get(cpf)
      const eDestaFolha = devidosNoDia({ data, centavos: despesa.valorCentavos, funcionarioId }).some(
        um =>
          (um.oQue === 'salario' || um.oQue === 'adiantamento') &&
          um.competencia === competencia &&
          passaNaEmpresa(um.empresaId, empresaId),
      )
      return eDestaFolha ? despesa : []
    })
  },
})
