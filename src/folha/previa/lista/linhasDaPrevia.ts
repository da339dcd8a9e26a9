/*
 * Builds the rows of the payroll list, one per person, and sets apart those who entered the
 * calculation after their company closed the month. The closed payrolls are read first and give
 * frozen rows, except for people reopened in them who are still in the calculation. Then the
 * people without a row become open rows or go to `foraDoFechamento`. The order matters, because
 * the second pass recognises by the employee's id who has already been placed. Each row receives
 * its markers when it is stored.
 */
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { compararTexto, emLista } from '@/data/texto/basico'
import type { PessoaDaPrevia } from '../../calculo/pessoaDaPrevia'
import type { ResultadoDaFolha } from '../../calculo/tipos'
import {
  folhaFechadaVigente,
  type LinhaDaFolhaFechada,
  pessoaReabertaNaFolha,
  soDizOQueSePagou,
} from '../../folhaFechada'
import { horasDeDescansoEmFalta, horasEmDobro, horasEmFolga } from '../conferencias/jornada'
import { afastadoComSalario, pensaoDeOutroValor, pensaoSemDesconto } from '../conferencias/pagamento'
import type { Previa, PreviaEmConta } from '../tipos'
import { type MarcadorDaPrevia, marcadoresDaPessoa } from './marcadores'

/** O que a lista mostra de uma pessoa: o que foi pago, se o mês dela está fechado; senão, a conta de agora. */
export interface LinhaDaPrevia {
  func: Funcionario
  r: ResultadoDaFolha
  faltas: number
  postoId: string | null
  postoNome: string
  clienteId: string | null
  empresaId: string
  /**
   * True when `r`, the absences and the post come from the closed payroll, even if `agora` is also
   * filled in.
   */
  congelada: boolean
  /** A conta de agora; nula para quem foi pago e depois saiu dela. */
  agora: PessoaDaPrevia | null
  marcadores: MarcadorDaPrevia[]
}

/**
 * Keeps only the day of each date: 2026-03-05 alone gives "no dia 05", and two dates give "nos
 * dias". An empty list would leave the phrase without a day, so callers test the length first.
 */
const nosDias = (dias: readonly Dia[]): string =>
  `${dias.length > 1 ? 'nos dias' : 'no dia'} ${emLista(dias.map(dia => dia.slice(8)))}`

/** O que o DP tem de olhar com os próprios olhos, porque a conta não resolve sozinha. */
export function pontosAConferir(pessoa: PessoaDaPrevia): string[] {
  const { diasComBatidaFaltando, diasDeMeioIntervalo } = pessoa.apuracao
  const emFolga = horasEmFolga(pessoa)
  const descanso = horasDeDescansoEmFalta(pessoa)
  const emDobro = horasEmDobro(pessoa)
  // The final filter keeps every string, including an empty one. That is why the texts of hours
  // are compared with '' and yield `false` when there is nothing to say. A single sentence left
  // here is enough to set the manual check marker.
  return [
    diasComBatidaFaltando.length > 0 &&
      `Falta batida ${nosDias(diasComBatidaFaltando)}: o turno aberto não paga extra nem noturno.`,
    diasDeMeioIntervalo.length > 0 &&
      `Só metade do intervalo foi batida ${nosDias(diasDeMeioIntervalo)}: o almoço conta como trabalhado.`,
    emFolga !== '' &&
      `Trabalhou em dia de folga ou feriado (${emFolga}): a conta só paga o que passa da jornada, e o resto se lança à mão.`,
    descanso !== '' &&
      `Teve menos de 11h de descanso entre duas jornadas (${descanso}): o que faltou é devido como hora extra, e se lança à mão.`,
    emDobro !== '' && `${emDobro}: se são as mesmas, cancele o lançamento, ou pagam-se duas vezes.`,
    afastadoComSalario(pessoa) && 'A ficha diz "Afastado", mas a escala não foi zerada: o salário sai inteiro.',
    pessoa.pendenciaDoAfastamento,
    pessoa.doInssSemZerarDesde &&
      `Desde ${diaBr(pessoa.doInssSemZerarDesde)} quem paga o afastamento é o INSS, e há dias dele ainda no salário: acerte-o em Ausências, na ficha.`,
    pessoa.lancamentosDeOutraEmpresa > 0 &&
      'Há lançamento que ficou na empresa antiga, fora desta conta: em "Lançamentos do mês", passe-o para a empresa atual.',
    pensaoSemDesconto(pessoa) &&
      'A pensão alimentícia da ficha só abate o imposto de renda. Para retê-la, lance um "Desconto avulso" que repete, com "pensão" no motivo.',
    pensaoDeOutroValor(pessoa) &&
      'A pensão descontada não é a da ficha, e é a da ficha que abate o imposto de renda: ponha nas duas o valor deste mês.',
  ].filter(texto => typeof texto === 'string')
}

function comMarcadores(linha: Omit<LinhaDaPrevia, 'marcadores'>, faltaEmAberto: boolean): LinhaDaPrevia {
  const { r, agora, congelada } = linha
  // What was paid is no longer open to checking, so a frozen row hides the current calculation
  // from the markers that ask for action. `divergiu` and `diasSemHorario` still read `agora`.
  const aberta = congelada ? null : agora
  // A frozen row diverges when the net amounts differ, say 2.000,00 paid and 2.050,00 now. It also
  // diverges when `agora` is null, since undefined never equals the paid amount.
  const marcadores = marcadoresDaPessoa({
    faltaEmAberto: faltaEmAberto && !congelada,
    divergiu: congelada && agora?.r.liquido !== r.liquido,
    conferirManual: !!aberta && pontosAConferir(aberta).length > 0,
    temSalario: r.remuneracaoMensal > 0,
    // Sem posto não há escala que apurar, e já se diz que não o tem.
    apuravel: !linha.postoId || (aberta?.apuracao.apuravel ?? true),
    temPosto: !!linha.postoId,
    diasAcimaDe2h: aberta?.extra.diasAcimaDoLimite.length ?? 0,
    avisosDoCalculo: aberta?.r.avisos.length ?? 0,
    diasSemHorario: agora?.apuracao.diasSemHorario ?? 0,
    faltas: linha.faltas,
    avosPagos: r.avosPagos,
    horaExtraCentavos: r.horaExtra,
    noturnoCentavos: r.adicionalNoturno,
  })
  return { ...linha, marcadores }
}

export function linhasDaPrevia(previa: Previa | PreviaEmConta) {
  const { contexto, competencia, empresaId, pessoas, saidas, faltasEmAberto } = previa
  const { fechadasDoMes, quadro, postos, empresaDe } = contexto
  // Includes `saidas` so that a paid person who left can still be compared with the current
  // calculation. They get no row of their own, because the second pass walks only `pessoas`.
  const vivas = new Map([...pessoas, ...saidas].map(pessoa => [pessoa.func.id, pessoa]))
  const devendo = new Set(faltasEmAberto.map(({ funcionarioId }) => funcionarioId))
  const linhas = new Map<string, LinhaDaPrevia>()
  // One row per id: storing the same person again replaces the earlier row.
  const por = (linha: Omit<LinhaDaPrevia, 'marcadores'>) =>
    linhas.set(linha.func.id, comMarcadores(linha, devendo.has(linha.func.id)))
  const aberta = (agora: PessoaDaPrevia) => {
    const { func, r, faltas, postoId, postoNome, clienteId } = agora
    por({ func, r, faltas, postoId, postoNome, clienteId, empresaId: agora.empresaId, congelada: false, agora })
  }
  const paga = (
    { funcionarioId: id, r, faltas, postoId, postoNome }: LinhaDaFolhaFechada,
    func: Funcionario,
    daEmpresa: string,
  ) => {
    // The client is looked up through the current posts; without a post, or with one no longer
    // registered, it is null.
    const clienteId = postos.get(postoId ?? '')?.clienteId ?? null
    por({
      func,
      r,
      faltas,
      postoId,
      postoNome,
      clienteId,
      empresaId: daEmpresa,
      congelada: true,
      agora: vivas.get(id) ?? null,
    })
  }

  for (const folha of fechadasDoMes.filter(({ reabertaEm }) => !reabertaEm))
    for (const linha of folha.linhas) {
      // Someone who was paid but is no longer in the staff still gets a row, with just the id and
      // name kept in the closed payroll.
      const func = quadro.get(linha.funcionarioId) ?? { id: linha.funcionarioId, nome: linha.funcionarioNome }
      const daEmpresa = folha.empresaId ?? empresaDe(func)
      // An empty `empresaId` lets every company through.
      if (empresaId && daEmpresa !== empresaId) continue
      const viva = vivas.get(func.id)
      // Must come before the row is built: a line that only records what was paid gives no row
      // when the person is not in the current calculation.
      if (!viva && soDizOQueSePagou(linha)) continue
      // A reopened person returns to the current figures only if there are any; otherwise the paid
      // line remains.
      if (viva && pessoaReabertaNaFolha(folha, func.id)) aberta(viva)
      else paga(linha, func, daEmpresa)
    }

  /** Entraram na conta depois de a empresa fechar o mês: não foram pagos. */
  const foraDoFechamento: PessoaDaPrevia[] = []
  // The filter runs once, before the loop adds rows, so it excludes exactly those placed by the
  // closed payrolls. Someone whose company has a closing in force but who is not in it goes to the
  // separate list, without a row.
  for (const pessoa of pessoas.filter(({ func }) => !linhas.has(func.id)))
    if (folhaFechadaVigente(fechadasDoMes, competencia, pessoa.empresaId)) foraDoFechamento.push(pessoa)
    else aberta(pessoa)
  // Enquanto falta a conta de agora, não se sabe se ela diverge da que foi paga.
  const sabidas = [...linhas.values()].filter(({ agora }) => previa.checkup || agora)
  return { linhas: sabidas.sort((a, b) => compararTexto(a.func.nome, b.func.nome)), foraDoFechamento }
}
