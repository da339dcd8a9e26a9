/*
 * Builds the sample reminders, two daily reports and the settings shown in the demonstration. Most
 * examples are computed from the sample invoices, expenses, reconciliations and tickets, so they
 * agree with the other screens; three fixed cases add situations those records do not supply. Both
 * kinds go into one list, from which the reminders and the reports are made. Dates are counted
 * back from the given day, so the examples do not age.
 */
import { type Chamado, STATUS_EM_ABERTO } from '@/campo/chamados/chamado'
import { type Dia, diasEntre, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import type { Despesa } from '@/data/lancamentos/despesa'
import { emLista, pluralizar } from '@/data/texto/basico'
import type { Fatura } from '@/faturamento/tipos'
import { montarCheckupFinanceiro } from '@/financeiro/checkup/montarCheckupFinanceiro'
import { conciliacoesAbertas } from '@/financeiro/conciliacao/abertas'
import type { SessaoDeConciliacao } from '@/financeiro/conciliacao/casar/tipos'
import {
  DOCUMENTO_DO_GESTOR,
  DOCUMENTO_PRIVADO_DO_GESTOR,
  normalizarConfigDoSetor,
  normalizarConfigPrivada,
} from './ajustes/configDoGestor'
import type { GravidadeDaCobranca } from './cobranca'
import { reguasPorId } from './reguas'
import type { SetorDoGestor } from './setores'
import type { CobrancaDoGestor, LinhaDoRelatorioDoGestor, RelatorioDoGestor } from './tipos'

interface Exemplo extends Partial<CobrancaDoGestor> {
  regua: string
  para: { uid: string }
  gravidade: GravidadeDaCobranca
  /**
   * Days before the demonstration's today. With 9, a today on the 20th gives a start on the 11th;
   * with 0, the sentence leaves out "Pendente desde".
   */
  haDias: number
  textos: readonly string[]
}

const { admin, rh, financeiro, operacoes } = QUEM_ENTRA

/**
 * Each case needs at least one text, because these do not go through the filter that drops empty
 * examples. Two of them are already finished, so the reminders include closed ones as well.
 */
const CASOS: readonly Exemplo[] = [
  {
    regua: 'financeiro.faturas-previstas',
    para: financeiro,
    gravidade: 'alto',
    haDias: 9,
    textos: ['Posto extra da portaria (R$ 18.400,00)'],
    situacao: 'resolvida',
    motivoEncerramento: 'regua-nao-acha-mais',
  },
  {
    regua: 'dp.ferias-pagamento',
    para: rh,
    gravidade: 'medio',
    haDias: 0,
    textos: ['As férias que começam na semana que vem ainda não foram pagas.'],
  },
  {
    regua: 'comercial.leads-parados',
    para: admin,
    gravidade: 'medio',
    haDias: 2,
    textos: ['Condomínio Vista do Porto: há 16 dias parado em "Contato" sem próxima ação marcada'],
    situacao: 'encerrada',
    motivoEncerramento: 'outro-responsavel',
  },
]

/** O que está em aberto nas outras telas: quem segue uma cobrança encontra lá o que ela diz. */
function doQueEstaAberto(hoje: Dia, acervo: Acervo): Exemplo[] {
  const extratos = conciliacoesAbertas(acervo<SessaoDeConciliacao>('conciliacoes'), hoje)
  // Only two items of this check-up are used, overdue invoices and expenses without an attachment,
  // each found by its key. If a key is not found, its example ends up with no texts and is dropped
  // at the end.
  const { itens } = montarCheckupFinanceiro({
    hoje,
    empresas: [],
    categorias: [],
    faturas: acervo<Fatura>('faturas'),
    despesas: acervo<Despesa>('despesas'),
    extratos,
  })
  const vencidas = itens.find(({ chave }) => chave === 'faturas-vencidas')
  const semAnexo = itens.find(({ chave }) => chave === 'sem-anexo')
  const chamados = acervo<Chamado>('chamados').filter(({ status }) => STATUS_EM_ABERTO.includes(status))
  // For invoices, attachments and tickets, the age is that of the oldest one; the leading 0 in
  // Math.max keeps an empty list from giving minus infinity. The bank statement example takes its
  // severity and age from the first entry of extratos, so it relies on the order of that list.
  const exemplos: Exemplo[] = [
    {
      regua: 'financeiro.faturas-vencidas',
      para: financeiro,
      gravidade: 'medio',
      haDias: Math.max(0, ...(vencidas?.partes ?? []).map(({ desde }) => diasEntre(desde, hoje) ?? 0)),
      textos: vencidas?.partes?.map(({ texto }) => texto) ?? [],
      valorCentavos: vencidas?.valorCentavos ?? 0,
    },
    {
      regua: 'financeiro.extrato',
      para: financeiro,
      gravidade: extratos[0]?.nivel ?? 'leve',
      haDias: extratos[0]?.diasAberta ?? 0,
      textos: extratos.map(({ texto }) => `${texto}. Termine a conciliação.`),
    },
    {
      regua: 'financeiro.sem-anexo',
      para: financeiro,
      gravidade: 'leve',
      haDias: Math.max(0, ...(semAnexo?.partes ?? []).map(({ desde }) => diasEntre(desde, hoje) ?? 0)),
      textos: semAnexo?.partes?.map(({ texto }) => texto) ?? [],
      valorCentavos: semAnexo?.valorCentavos ?? 0,
      situacao: 'dispensada',
    },
    {
      regua: 'operacoes.chamados',
      para: operacoes,
      gravidade: 'medio',
      haDias: Math.max(0, ...chamados.map(({ criadoEm }) => diasEntre(diaNoFuso(paraMs(criadoEm)), hoje) ?? 0)),
      textos: chamados.map(({ titulo }) => titulo),
    },
  ]
  // Drops subjects with nothing pending. This also guarantees cobrancaDe a first text to quote.
  return exemplos.filter(({ textos }) => textos.length)
}

/**
 * The rule supplies sector, label and destination, so an example only names the rule; an id
 * missing from reguasPorId throws here. The remaining fields are spread last on purpose: a case
 * marked resolvida must replace the default aberta.
 */
function cobrancaDe({ regua: reguaId, para, haDias, textos, ...resto }: Exemplo, i: number, hoje: Dia) {
  const { setor, rotulo, destino } = reguasPorId.get(reguaId)!
  const desde = somarDias(hoje, -haDias)
  // With several texts the sentence gives the count and quotes the first, as in "2 a resolver."
  // followed by that text; the full list goes into itens.
  const resumo = textos.length > 1 ? `${textos.length} a resolver. ${textos[0]}` : textos[0]
  return documento<CobrancaDoGestor>('gestor_cobrancas', {
    id: `cobranca-${i + 1}`,
    setor,
    reguaId,
    rotulo,
    frase: `${haDias ? `Pendente desde ${diaBr(desde)}: ` : ''}${rotulo}: ${resumo}`,
    itens: textos.map(texto => ({ texto })),
    maisItens: 0,
    situacao: 'aberta',
    diasEmAberto: haDias,
    desde,
    atualizadaEm: `${hoje}T10:00:00.000Z`,
    destino,
    destinatarioUid: para.uid,
    ...resto,
  })
}

/** Sem uma IA ligada, como vem em toda instalação nova. */
function relatorioDe(setor: SetorDoGestor, dia: Dia, exemplos: readonly Exemplo[]) {
  // An example with no situation counts as open, matching the default in cobrancaDe. Finished ones
  // are left out, so the resolved faturas-previstas case appears among the reminders but not in
  // the finance report.
  const doSetor = exemplos.filter(
    ({ regua, situacao = 'aberta' }) =>
      reguasPorId.get(regua)!.setor === setor && ['aberta', 'dispensada'].includes(situacao),
  )
  // One line per rule, with the rule's id as the line's id, so two live examples of the same rule
  // would clash. The flatMap over QUEM_ENTRA filters and maps at once, turning the recipient's uid
  // into a name.
  const linhas = doSetor.map(
    ({ regua, gravidade, haDias, textos, para, valorCentavos = null, situacao }): LinhaDoRelatorioDoGestor => ({
      id: regua,
      gravidade,
      rotulo: reguasPorId.get(regua)!.rotulo,
      quantos: textos.length,
      diasEmAberto: haDias,
      valorCentavos,
      itens: [...textos],
      semDestinatario: false,
      responsaveis: Object.values(QUEM_ENTRA).flatMap(({ uid, nome }) => (uid === para.uid ? nome : [])),
      dispensadas: situacao === 'dispensada' ? 1 : 0,
      destino: reguasPorId.get(regua)!.destino,
    }),
  )
  // Labels of the alto lines only. With none, the summary ends in "Nada urgente."
  const urgentes = linhas.flatMap(({ gravidade, rotulo }) => (gravidade === 'alto' ? rotulo : []))
  return documento<RelatorioDoGestor>('gestor_relatorios', {
    id: `relatorio-${setor}`,
    setor,
    dia,
    em: `${dia}T10:00:00.000Z`,
    comIa: false,
    semIaPorque: 'nao-configurado',
    resumo: `${pluralizar(linhas.length, 'assunto pendente', 'assuntos pendentes')}. ${urgentes.length ? `Urgente: ${emLista(urgentes)}.` : 'Nada urgente.'}`,
    linhas,
    descartes: [],
    falhas: [],
    leitores: setor === 'financeiro' ? [financeiro.uid] : [],
    consumo: null,
  })
}

/**
 * depoisDe names the parts that must come first, because doQueEstaAberto looks up their records in
 * the acervo.
 */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['campo/chamados', 'faturamento', 'financeiro/conciliacao/casar'],
  gerar(hoje, acervo) {
    // Built once and shared, so the reports count the same examples as the reminders. The position
    // in this list becomes the id, starting at cobranca-1, so putting a case in the middle
    // renumbers those after it.
    const exemplos = [...doQueEstaAberto(hoje, acervo), ...CASOS]
    return [
      ...exemplos.map((exemplo, i) => cobrancaDe(exemplo, i, hoje)),
      relatorioDe('financeiro', hoje, exemplos),
      relatorioDe('operacoes', hoje, exemplos),
      documento('config', {
        id: DOCUMENTO_DO_GESTOR,
        // Desligados: quem visita a demonstração escolhe quando o Gestor roda, e os exemplos ficam como estão.
        financeiro: normalizarConfigDoSetor(null, 'financeiro'),
      }),
      documento('config', {
        id: DOCUMENTO_PRIVADO_DO_GESTOR,
        ...normalizarConfigPrivada({
          leitores: { financeiro: [financeiro.uid] },
          orientacoes: {
            financeiro: 'A cobrança de cliente é até o dia 10. Antes de cobrar, confira se a nota foi aceita.',
          },
        }),
      }),
    ]
  },
}
