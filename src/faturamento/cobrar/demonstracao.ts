/*
 * Generates sample collection data on top of invoices, customers and contracts that the acervo
 * already holds. It joins some invoices into grouped charges, replays a round of the rules as of a
 * week ago, and records one payment promise. The grouping comes first because the ids it uses are
 * then kept out of both the round and, where possible, the promise.
 */
import type { Cliente } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { faturaPaga } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { mesesAtras, naManhaDe, QUEM_FATURA } from '../demonstracao/historia'
import { faturaVencida } from '../fatura/vencimento'
import type { Contrato, Fatura } from '../tipos'
import { montarCobranca, pagadorPelosCadastros, sugerirCobrancas } from './agrupada/juntar'
import { resumoDaCobranca } from './agrupada/situacaoDaCobranca'
import { planoDaRegua, registrarEnvioDaRegua } from './planoDaRegua'
import { lerRegua, REGUA_PADRAO } from './regua'

/**
 * Keeps only the steps after the due date and delays each by 30 days: a step at day 5 moves to day
 * 35, while one at day 0 or before is dropped.
 */
const MAIS_PACIENTE = {
  id: 'orgaos-publicos',
  nome: 'Órgãos públicos',
  etapas: REGUA_PADRAO.filter(({ dias }) => dias > 0).map(etapa => ({ ...etapa, dias: etapa.dias + 30 })),
}

const DIAS_DE_ANTECEDENCIA = 3

/**
 * Works on a copy, so the paid invoice keeps its payments for the summary made later in
 * cobrancaDeExemplo.
 */
const antesDePaga = (fatura: Fatura): Fatura => ({
  ...fatura,
  status: 'Emitida',
  recebimentos: [],
  valorPagoCentavos: 0,
})

/** A última cobrança que se poderia sugerir dessas faturas, juntada antes de qualquer pagamento. */
function cobrancaDeExemplo(sequencia: number, faturas: Fatura[], pagadorDe: (fatura: Fatura) => string, hoje: Dia) {
  // The suggestion sees every invoice as unpaid, which lets already paid ones be grouped too. With
  // no suggestion, an empty list included, the example yields no documents.
  const sugerida = sugerirCobrancas(faturas.map(antesDePaga), pagadorDe).grupos.at(-1)
  if (!sugerida) return []
  // These are the invoices as they really stand, payments included; montarCobranca gets the unpaid
  // copies, the summary gets these.
  const dela = faturas.filter(({ id }) => sugerida.faturaIds.includes(id))
  const conferida = { ...sugerida, vencimentoEscolhido: false }
  const { cobranca, marca } = montarCobranca(`cobranca-${sequencia}`, sequencia, conferida, dela.map(antesDePaga), hoje)
  return [
    documento('cobrancas_agrupadas', {
      ...cobranca,
      resumo: resumoDaCobranca(cobranca, mapaPorId(dela), hoje),
      ultimoEnvio: {
        ok: true,
        em: naManhaDe(somarDias(cobranca.vencimento, -DIAS_DE_ANTECEDENCIA)),
        paraMascarado: 'fi***@example.com',
        porNome: QUEM_FATURA.nome,
      },
    }),
    ...dela.map(({ id, recebimentos }) =>
      documento('faturas', {
        id,
        ...marca,
        ...(recebimentos && { recebimentos: recebimentos.map(um => ({ ...um, agrupamentoId: cobranca.id })) }),
      }),
    ),
  ]
}

/** A régua rodou até a semana passada e está desligada: exemplo nenhum manda e-mail sozinho. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['faturamento'],
  gerar(hoje, acervo) {
    const faturas = acervo<Fatura>('faturas')
    const clientes = acervo<Cliente>('clientes')
    const pagadorDe = pagadorPelosCadastros(acervo<Contrato>('contratos'), clientes)
    const mensais = faturas.filter(({ adicional, contratoId }) => contratoId && !adicional)
    const pagas = mensais.filter(fatura => faturaPaga(fatura) && fatura.competencia === mesesAtras(hoje, 5))
    const vencidas = mensais.filter(fatura => faturaVencida(fatura, hoje))
    // The number comes from the position, so the paid set takes 1 and the overdue set 2 even if
    // the first yields nothing. The counter below is written as 2 to match.
    const grupos = [pagas, vencidas].flatMap((umas, i) => cobrancaDeExemplo(i + 1, umas, pagadorDe, hoje))
    // Holds cover ids as well as invoice ids, since grupos mixes both kinds of document.
    const agrupadas = new Set(grupos.map(({ id }) => id))
    const porId = mapaPorId(faturas)
    const rodada = somarDias(hoje, -7)
    const { enviar } = planoDaRegua({ clientes, faturas, pausadas: agrupadas, hoje: rodada })
    // Prefers an overdue invoice outside the groups and otherwise takes the first; the assertion
    // relies on the acervo having at least one overdue monthly invoice.
    const prometida = vencidas.find(({ id }) => !agrupadas.has(id)) ?? vencidas[0]!
    return [
      ...grupos,
      documento('faturamento_contadores', { id: 'cobrancas_agrupadas', ultimo: 2 }),
      documento('config', { id: 'dp', cobrancaAutomatica: lerRegua({ perfis: [MAIS_PACIENTE] }) }),
      ...enviar.map(envio =>
        documento('faturas', {
          id: envio.faturaId,
          ...registrarEnvioDaRegua(porId.get(envio.faturaId)!, envio, naManhaDe(rodada)),
        }),
      ),
      documento('faturas_cobranca', {
        id: prometida.id,
        faturaId: prometida.id,
        clienteId: prometida.clienteId,
        empresaId: prometida.empresaId,
        promessaPara: somarDias(hoje, 4),
        observacao: 'O síndico paga depois da assembleia.',
        por: QUEM_FATURA.nome,
      }),
    ]
  },
}
