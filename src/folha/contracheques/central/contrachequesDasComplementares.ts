/*
 * Turns complementary payrolls into one payslip item per person and company. Cancelled payrolls
 * are dropped, the rest are taken in ascending `numero`, and each of their lines becomes a
 * document. Documents of the same person and company are then merged into one, checked by
 * `itemConferido` and listed by name.
 */
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import { leitorDaEmpresa } from '@/cadastro/empresas/leitorDaEmpresa'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { contrachequeDaComplementar } from '../../diferencas/contrachequeDaComplementar'
import type { FolhaComplementar } from '../../diferencas/tipos'
import { empresaDoContracheque } from '../contrachequeDoMes'
import type { DocumentoDePagamento } from '../documento'
import { dinheiro } from '../papel/formatos'
import { type ItemDaCentral, itemConferido, peloNome } from './itemDaCentral'

/** Só se publica um por pessoa e competência: a segunda complementar se soma à primeira, em vez de tomar o lugar dela. */
function numSo(docs: readonly DocumentoDePagamento[]): DocumentoDePagamento {
  // Needs at least one document, in payroll order: the last one lends every field that the sum
  // below doesn't override.
  const ultimo = docs.at(-1)!
  if (docs.length === 1) return ultimo
  const soma = (de: (doc: DocumentoDePagamento) => number | null | undefined) =>
    docs.reduce((total, doc) => total + (de(doc) ?? 0), 0)
  // Amounts are added with null as zero, so nets of 10000 and 2500 give 12500. The INSS base is
  // not added: it comes from the last document. No single payment date fits the sum, so
  // `pagamento` is null and each message carries its own date.
  return {
    ...ultimo,
    titulo: 'Folhas complementares',
    verbas: docs.flatMap(({ verbas }) => verbas),
    totalProventos: soma(doc => doc.totalProventos),
    totalDescontos: soma(doc => doc.totalDescontos),
    liquido: soma(doc => doc.liquido),
    bases: {
      baseInss: ultimo.bases.baseInss,
      baseFgts: soma(d => d.bases.baseFgts),
      fgtsMes: soma(d => d.bases.fgtsMes),
    },
    mensagens: docs.map(doc => `${doc.titulo}: ${dinheiro(doc.liquido)} em ${diaBr(doc.pagamento?.data)}.`),
    pagamento: null,
  }
}

export function contrachequesDasComplementares(
  folhas: readonly FolhaComplementar[],
  fichas: readonly Funcionario[],
  empresas: readonly Empresa[],
): ItemDaCentral[] {
  const fichaPorId = mapaPorId(fichas)
  const empresaPorId = mapaPorId(empresas)
  const empresaDe = leitorDaEmpresa(empresas)
  // `filter` already returns a new array, so the in-place sort leaves the caller's list alone.
  const pagas = folhas
    .filter(({ canceladaEm }) => !canceladaEm)
    .sort((a, b) => a.numero - b.numero)
    .flatMap(doc =>
      doc.linhas.map(linha => {
        const deHoje = fichaPorId.get(linha.funcionarioId)
        const ficha = deHoje ? noContratoDoMes(deHoje, doc.competencia) : null
        // A payroll without a company falls back to the one read from the person's card.
        const empresaId = doc.empresaId || empresaDe(ficha ?? {})
        const empresa = empresaDoContracheque(empresaPorId.get(empresaId))
        const contracheque = contrachequeDaComplementar({ doc, linha, empresa, ficha })
        return { funcionarioId: linha.funcionarioId, ficha, empresaId, fechamentoId: doc.id, contracheque }
      }),
    )
  // The company is part of the key: whoever was paid by two of them keeps two payslips.
  const porPessoa = agruparPor(pagas, ({ funcionarioId, empresaId }) => `${funcionarioId}|${empresaId}`)
  return peloNome(
    [...porPessoa.values()].map(suas =>
      itemConferido({ ...suas.at(-1)!, contracheque: numSo(suas.map(({ contracheque }) => contracheque)) }),
    ),
  )
}
