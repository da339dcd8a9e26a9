/*
 * Builds four reports on the benefit current account: the statement, the gaps between bought and
 * realized, the coverage of other posts, and budget against actual. Each one takes the prepared
 * base, the filters and, where needed, the facts and balances already derived from them, and
 * returns columns, rows, highlights and notices. The statement and the gaps start from the facts,
 * whereas the coverage and budget reports read the monthly closings directly and apply the filters
 * themselves. Amounts stay in cents, and the highlights are summed from the same rows that are
 * shown.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { compararTexto } from '@/data/texto/basico'
import { partesDaChave, rotuloDaConta } from '../../contaCorrente/chaveDaConta'
import { extratoPeloHistorico } from '../../contaCorrente/extrato'
import type { ContaApurada, MovimentoDaConta } from '../../contaCorrente/tipos'
import { lugaresDe } from '../base'
import { noRecorte, SEM_CARGO } from '../fatos'
import { noPeriodo, passaNosFiltros, semAplicar, temDivergencia } from '../filtros'
import { beneficioDosPostos, orcadoPorPosto } from '../porPosto'
import { acertosPorPessoa, chaveDoSaldo, contasDosFatos, retratosPorEmpresa } from '../saldos'
import type { Montador } from '../tipos'
import { avisoSe, COMPETENCIA, coluna, contagem, PESSOA, quantia, somada, somar } from './pecas'

const CONTA = coluna('conta', 'Benefício')
const SO_MESES_APURADOS = 'Sai da apuração da conta corrente: só meses apurados.'

type DaPessoaNoMes = { competencia: string; pessoa: string }

/**
 * Newest month first, then by name; months written as year-month sort correctly as text.
 */
const doMaisRecente = (a: DaPessoaNoMes, b: DaPessoaNoMes) =>
  b.competencia.localeCompare(a.competencia) || compararTexto(a.pessoa, b.pessoa)

function nomeDoMovimento({ tipo, reservado }: MovimentoDaConta): string {
  if (tipo !== 'acerto') return 'Diferença apurada'
  return reservado ? 'Acerto reservado' : 'Acerto no pedido'
}

export const extrato: Montador = ({ base, filtros, fatos, todos, saldos }) => {
  // Ordering the accounts here sets the order of the rows, since the movements of each account are
  // appended in turn.
  const contas = contasDosFatos(fatos).sort((a, b) => compararTexto(a.nome, b.nome) || compararTexto(a.conta, b.conta))
  const apuracoes = base.apuracoes.filter(({ competencia }) => noPeriodo(competencia, filtros))
  // Settlements come from orders of any month, so the movements need the period filter again after
  // the history is put together.
  const acertos = acertosPorPessoa(base.pedidos)
  const linhas = contas.flatMap(({ funcionarioId, nome, conta, empresas }) => {
    const pedidos = acertos.get(funcionarioId) ?? []
    const busca = { funcionarioId, chave: conta, apuracoes, cabecalhos: base.cabecalhos, pedidos }
    // An account may span several companies; the history is read company by company and the
    // movements are joined under one person.
    return empresas
      .flatMap(empresaId => extratoPeloHistorico({ ...busca, empresaId }).movimentos)
      .filter(({ competencia }) => noPeriodo(competencia, filtros))
      .map(movimento => ({
        pessoa: nome,
        conta: rotuloDaConta(conta),
        competencia: movimento.competencia,
        tipo: nomeDoMovimento(movimento),
        texto: movimento.texto,
        valor: movimento.centavos,
      }))
  })
  // Taken per account rather than per movement, so an account without movements in the period
  // still counts and one with many counts once.
  const deHoje = contas.map(({ chave }) => ({ saldo: saldos.get(chave) }))
  // Undefined means the balance did not arrive, which differs from a known balance of zero; only
  // the former triggers the notice.
  const semSaldo = deHoje.filter(({ saldo }) => saldo === undefined).length
  // Collects the names of companies whose closing has a header but no snapshot, to be named in
  // that notice.
  const incompletas = [...retratosPorEmpresa(base).values()].flatMap(({ cabecalho, retrato }) =>
    retrato ? [] : cabecalho.empresaNome,
  )
  return {
    titulo: 'Extrato da conta corrente por pessoa',
    colunas: [
      PESSOA,
      CONTA,
      COMPETENCIA,
      coluna('tipo', 'Movimento'),
      coluna('texto', 'O porquê'),
      somada('valor', 'Efeito no saldo'),
    ],
    linhas,
    destaques: [
      quantia(
        'Saldo de hoje das contas no filtro',
        somar(deHoje, 'saldo'),
        'positivo = a empresa deve; negativo = sobrou nos cartões',
      ),
      contagem('Contas com saldo', deHoje.filter(({ saldo }) => saldo).length),
      contagem('Movimentos no período', linhas.length),
    ],
    avisos: [
      ...todos.avisos,
      'O saldo de hoje vem do retrato da última apuração de cada empresa (o mesmo que o pedido lê). O histórico inteiro de uma pessoa está na Conta Corrente de Benefícios.',
      ...avisoSe(
        semSaldo,
        `${semSaldo} conta(s) sem o saldo de hoje — a última apuração da empresa não chegou inteira (${incompletas.join(', ')}). Recarregue a tela.`,
      ),
    ],
    vazio:
      'Nenhum movimento de conta corrente no período (apure os meses que já acabaram em Conta Corrente de Benefícios).',
  }
}

export const divergencias: Montador = ({ fatos, todos, saldos }) => {
  // Several facts may share an account, so only the one flagged as first makes a row; otherwise
  // the same amounts would be summed repeatedly.
  const linhas = fatos
    .filter(fato => fato.primeiroDaConta && temDivergencia(fato))
    .map(fato => {
      const { semPonto, previstoCentavos: previsto, realizadoCentavos: realizado, ...dias } = fato.apurada!
      // A month without a timesheet proves nothing about use, so it gives no difference. Otherwise
      // 500_00 bought and 440_00 realized give −60_00, read as money left on the card.
      const diferenca = semPonto ? 0 : realizado - previsto
      const leitura = diferenca < 0 ? 'Sobrou no cartão' : 'Trabalhou além do comprado'
      return {
        pessoa: fato.nome,
        competencia: fato.competencia,
        conta: rotuloDaConta(fato.conta),
        previsto,
        realizado,
        posto: fato.postoNome,
        diasPrevistos: dias.diasPrevistos,
        diasRealizados: dias.diasRealizados,
        diferenca,
        saldo: saldos.get(chaveDoSaldo(fato)),
        leitura: semPonto ? 'Sem ponto no mês' : leitura,
      }
    })
    .sort(doMaisRecente)
  // Surpluses and shortfalls are totalled apart so that one person's leftover does not cancel
  // another's extra work.
  const sobras = linhas.filter(l => l.diferenca < 0)
  const faltas = linhas.filter(l => l.diferenca > 0)
  // Today's balance is shown without a column total, because an account with several months would
  // bring the same balance in more than once.
  return {
    titulo: 'Divergências entre o comprado e o realizado',
    colunas: [
      PESSOA,
      COMPETENCIA,
      CONTA,
      coluna('posto', 'Posto'),
      somada('diasPrevistos', 'Dias comprados', 'numero'),
      somada('diasRealizados', 'Dias realizados', 'numero'),
      somada('previsto', 'Comprado'),
      somada('realizado', 'Realizado'),
      somada('diferenca', 'Diferença'),
      coluna('saldo', 'Saldo de hoje', 'centavos'),
      coluna('leitura', 'O que houve'),
    ],
    linhas,
    destaques: [
      quantia('Sobrou nos cartões', Math.abs(somar(sobras, 'diferenca')), `${sobras.length} conta(s)-mês`),
      quantia('Trabalhado além do comprado', somar(faltas, 'diferenca'), `${faltas.length} conta(s)-mês`),
      contagem('Sem ponto no mês', linhas.length - sobras.length - faltas.length, 'não geram diferença'),
    ],
    avisos: [...todos.avisos, SO_MESES_APURADOS],
    vazio: 'Nenhuma divergência nos meses apurados deste filtro (apure em Conta Corrente de Benefícios).',
  }
}

/** A lotação é o posto em que se comprou; os outros em que houve vale são coberturas. */
function postosDaConta({ realizadoPorPosto: realizado = {}, diferencaPorPosto: diferenca = {} }: ContaApurada) {
  // Realized minus difference is what was bought, so the home post is the first where that is
  // positive. With 300_00 and −100_00, post A had 400_00 bought; post B with 100_00 and 100_00 had
  // nothing bought and is coverage.
  const lotacao = Object.keys({ ...realizado, ...diferenca }).find(id => (realizado[id] ?? 0) > (diferenca[id] ?? 0))
  // If no post shows a purchase, lotacao is undefined and every post with a positive amount counts
  // as coverage.
  return { lotacao, cobertos: Object.entries(realizado).filter(([id, valor]) => id !== lotacao && valor > 0) }
}

export const coberturas: Montador = ({ base, filtros }) => {
  const fichas = mapaPorId(base.funcionarios)
  const lugar = lugaresDe(base)
  const linhas = []
  for (const { competencia, pessoas } of base.apuracoes.filter(apuracao => noRecorte(apuracao, filtros)))
    for (const [id, { nome, contas }] of Object.entries(pessoas)) {
      // The record may be gone while the closing remains, hence the fallbacks for name and job.
      const ficha = fichas.get(id)
      const pessoa = nome || ficha?.nome || 'Pessoa'
      const cargo = ficha?.cargo || SEM_CARGO
      for (const [chave, conta] of Object.entries(contas)) {
        // Accounts without a timesheet, or carrying only a balance, are left out of the coverage
        // rows.
        if (conta.semPonto || conta.soSaldo) continue
        const { lotacao, cobertos } = postosDaConta(conta)
        for (const [postoId, valor] of cobertos) {
          const [coberto, { beneficio }] = [lugar(postoId, competencia), partesDaChave(chave)]
          // Filters look at the covered post as it was in that month, not at the person's home
          // post.
          if (passaNosFiltros({ ...coberto, beneficio, nome: pessoa, cpf: ficha?.cpf, cargo }, filtros))
            linhas.push({
              pessoa,
              competencia,
              valor,
              conta: rotuloDaConta(chave),
              lotacao: lotacao ? lugar(lotacao).postoNome : '—',
              coberto: coberto.postoNome,
            })
        }
      }
    }
  return {
    titulo: 'Coberturas e trabalho fora da lotação',
    colunas: [
      PESSOA,
      COMPETENCIA,
      CONTA,
      coluna('lotacao', 'Lotação'),
      coluna('coberto', 'Posto onde trabalhou'),
      somada('valor', 'Vale gerado no posto'),
    ],
    linhas: linhas.sort(doMaisRecente),
    destaques: [
      contagem('Coberturas (pessoa × posto × mês)', linhas.length),
      quantia('Vale gerado fora da lotação', somar(linhas, 'valor')),
    ],
    avisos: [`${SO_MESES_APURADOS} O vale da cobertura conta no posto coberto (rateio da Onda 3).`],
    ignora: semAplicar('convencao', 'escala', 'situacao', 'operadora', 'movimento', 'divergencia'),
    vazio: 'Ninguém trabalhou fora da lotação nos meses apurados deste filtro.',
  }
}

export const orcado: Montador = ({ base, filtros }) => {
  const lugar = lugaresDe(base)
  const orcados = orcadoPorPosto(base.planilhas ?? [])
  const apuradas = base.cabecalhos.filter(cabecalho => noRecorte(cabecalho, filtros))
  // Grouped by month, newest first, so that each month's amounts are set against the budget
  // separately.
  const linhas = [...agruparPor(apuradas, ({ competencia }) => competencia)]
    .sort(([a], [b]) => b.localeCompare(a))
    .flatMap(([competencia, doMes]) =>
      beneficioDosPostos(doMes, orcados, id => lugar(id).postoNome)
        .filter(({ postoId }) => passaNosFiltros(lugar(postoId, competencia), filtros))
        .map(posto => {
          const { postoId, orcVT, orcAli, vtReal, aliReal } = posto
          // A benefit without a budget is left out of the comparison. With VT 900_00 against
          // 800_00 and meals of 500_00 with no budget, the difference is 100_00, not 600_00; with
          // neither budgeted the row shows null.
          const diferenca = (orcVT ? vtReal - orcVT : 0) + (orcAli ? aliReal - orcAli : 0)
          return {
            ...posto,
            competencia,
            posto: lugar(postoId).postoNome,
            cliente: lugar(postoId, competencia).clienteNome,
            diferenca: orcVT || orcAli ? diferenca : null,
            planilha: orcados.get(postoId)?.planilha ?? 'sem orçado',
          }
        }),
    )
  // Wraps the columns, highlights and notices that make sense only with price sheets; without them
  // it returns an empty list and the spread adds nothing.
  const doOrcado = <T>(...itens: T[]) => (base.planilhas ? itens : [])
  return {
    titulo: base.planilhas ? 'Orçado, comprado e realizado por posto' : 'Comprado e realizado por posto',
    colunas: [
      coluna('posto', 'Posto'),
      coluna('cliente', 'Cliente'),
      COMPETENCIA,
      somada('vtPrev', 'VT comprado'),
      somada('vtReal', 'VT realizado'),
      ...doOrcado(somada('orcVT', 'VT orçado')),
      somada('aliPrev', 'VR/VA comprado'),
      somada('aliReal', 'VR/VA realizado'),
      ...doOrcado(somada('orcAli', 'VR/VA orçado'), somada('diferenca', 'Realizado − orçado')),
      ...doOrcado(coluna('planilha', 'Planilha de preço')),
    ],
    linhas,
    destaques: [
      quantia('Comprado', somar(linhas, 'vtPrev') + somar(linhas, 'aliPrev')),
      quantia('Realizado', somar(linhas, 'vtReal') + somar(linhas, 'aliReal')),
      ...doOrcado(
        quantia('Realizado − orçado', somar(linhas, 'diferenca'), 'só do que tem orçado'),
        contagem('Postos-mês acima do orçado', linhas.filter(({ diferenca }) => (diferenca ?? 0) > 0).length),
      ),
    ],
    avisos: [SO_MESES_APURADOS, ...doOrcado('O orçado é o insumo da planilha de preço do posto, bruto e por mês.')],
    ignora: [
      ...semAplicar('cargo', 'convencao', 'escala', 'situacao', 'operadora', 'beneficio'),
      ...semAplicar('movimento', 'divergencia', 'busca'),
    ],
    vazio: 'Nenhum mês apurado neste período e filtro (apure em Conta Corrente de Benefícios).',
  }
}
