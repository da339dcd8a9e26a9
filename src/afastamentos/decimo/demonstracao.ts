/*
 * Generates demonstration closings of the 13º for last year and this one, using the same
 * calculation that closes a real parcel. For each parcel and company it computes the lines,
 * assembles the closing and keeps it if its payment day has passed. Later closings read the
 * earlier ones, and the result is finally split into stored documents and their lines.
 */
import { separarLinhas } from '@nuvem/comum/linhas'
import type { DadosCrus } from '@nuvem/comum/valores'
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import type { Empresa } from '@/cadastro/tipos'
import { baseComPublicadas } from '@/data/base/fonte'
import { type Dia, somarDias } from '@/data/calendario/dias'
import type { Acervo, ParteDaDemonstracao } from '@/data/demonstracao/partes'
import {
  DECIMO_COM_LINHAS,
  type DecimoFechado,
  idDoDecimoFechado,
  type LinhaDoDecimoFechado,
  montarDecimoFechado,
  PARCELAS_DO_DECIMO,
} from '@/folha/decimo/decimoFechado'
import type { Ferias } from '../tipos'
import { decimoDoAcervo } from './decimoDoAcervo'
import { linhasAFechar } from './itensDoDecimo'
import { prazosDoDecimo } from './prazosDoDecimo'

/** Uma pessoa recebeu tudo em novembro: os impostos dela ficam de saldo. */
function comUmAdiantamentoInteiro(linhas: LinhaDoDecimoFechado[]): LinhaDoDecimoFechado[] {
  // If nobody has twelve avos and no vacation advance, dela is undefined, no line matches it and
  // the list comes back unchanged.
  const dela = linhas.findLast(linha => linha.avos === 12 && !linha.adiantamentoFeriasCentavos)
  return linhas.map(linha => (linha === dela ? { ...linha, primeiraParcelaCentavos: linha.brutoCentavos } : linha))
}

function fechamentosDoAno(ano: number, hoje: Dia, acervo: Acervo): DecimoFechado[] {
  const { primeiraPagarAteISO: primeira, segundaPagarAteISO: anual } = prazosDoDecimo(ano)
  if (primeira >= hoje) return []
  const baseLegal = baseComPublicadas([])
  const pessoas = decimoDoAcervo(acervo, ano, anual < hoje ? anual : hoje, baseLegal)
  const ferias = acervo<Ferias>('ferias')
  // True only for the latest year whose full parcel is already past. In March 2026 that is 2025,
  // so a single year leaves a balance.
  const ultimoCompleto = anual < hoje && prazosDoDecimo(ano + 1).segundaPagarAteISO >= hoje
  const fechamentos: DecimoFechado[] = []
  // The first parcel must come before the full one: linhasAFechar deducts what it finds in
  // fechamentos, which grows inside this loop.
  for (const parcela of PARCELAS_DO_DECIMO)
    for (const { id: empresaId } of acervo<Empresa>('empresas')) {
      const pagamentoEm = { primeira, anual }[parcela]
      const linhas = linhasAFechar(pessoas, { ano, parcela, empresaId, fechamentos, ferias }, baseLegal)
      const deixaSaldo = ultimoCompleto && parcela === 'primeira' && empresaId === SERVICOS
      const montado = montarDecimoFechado({
        ano,
        parcela,
        empresaId,
        pagamentoEm,
        quem: 'Departamento Pessoal',
        agoraIso: `${somarDias(pagamentoEm, -2)}T17:00:00.000Z`,
        linhas: deixaSaldo ? comUmAdiantamentoInteiro(linhas) : linhas,
      })
      // A parcel paid today or later is left out, as is one that montarDecimoFechado refuses.
      if (montado.ok && pagamentoEm < hoje)
        fechamentos.push({ id: idDoDecimoFechado(ano, parcela, empresaId), ...montado.doc })
    }
  return fechamentos
}

/** As parcelas cujo prazo já passou, deste ano e do anterior. O saldo fica para a folha que está aberta. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['beneficios', 'folha/fechamento', 'folha/diferencas'],
  gerar(hoje, acervo) {
    const ano = Number(hoje.slice(0, 4))
    return [ano - 1, ano]
      .flatMap(qual => fechamentosDoAno(qual, hoje, acervo))
      .flatMap(({ id, ...corpo }) => separarLinhas(DECIMO_COM_LINHAS, id, corpo, 'exemplo'))
      .map(({ dados, ...lugar }) => ({ ...lugar, dados: dados as DadosCrus }))
  },
}
