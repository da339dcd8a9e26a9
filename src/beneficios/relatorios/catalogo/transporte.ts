/*
 * Builds two transport voucher reports per person and month: vouchers above a percentage of
 * salary, and absences that left the employee's discount unchanged. Both go through
 * valesDasPessoas, which takes people from the filtered facts but their vouchers from all the
 * facts. The first compares the month's voucher with the salary; the second compares planned and
 * realised amounts and then looks up the account balance to say whether the money returns. Amounts
 * are in centavos.
 */
import type { Funcionario } from '@/cadastro/tipos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { compararTexto } from '@/data/texto/basico'
import { parametrosDoPedidoBeneficio } from '../../parametros/parametrosDoPedidoBeneficio'
import { porQueNaoSeAcerta } from '../conta/linhasDoExtrato'
import { chaveDoSaldo, chaveDoSaldoNaEmpresa } from '../saldos'
import type { ContextoDoRelatorio, FatoDoRelatorio, Montador } from '../tipos'
import { avisoSe, COMPETENCIA, coluna, contagem, PESSOA, quantia, somada, somar } from './pecas'

/**
 * The unit of both reports: one person in one month. The same key selects the vouchers and groups
 * them, so the two steps must keep using it together.
 */
const pessoaNoMes = ({ funcionarioId, competencia }: FatoDoRelatorio) => `${funcionarioId}|${competencia}`
const ehTransporte = ({ beneficio }: FatoDoRelatorio) => beneficio === 'VT'

/** O filtro escolhe as pessoas; o vale de cada uma entra inteiro, porque o salário e o teto são um só. */
function valesDasPessoas({ fatos, todos }: ContextoDoRelatorio): FatoDoRelatorio[][] {
  const escolhidos = new Set(fatos.filter(ehTransporte).map(pessoaNoMes))
  const vales = todos.fatos.filter(fato => ehTransporte(fato) && escolhidos.has(pessoaNoMes(fato)))
  return [...agruparPor(vales, pessoaNoMes).values()]
}

const avisoDaOperadora = ({ filtros }: ContextoDoRelatorio) =>
  avisoSe(
    filtros.operadora,
    'O filtro de operadora escolhe as pessoas; o VT de cada uma aparece inteiro, somando todos os cartões dela.',
  )

/** Cada cartão traz o vale da pessoa em todos eles; num mesmo cartão, cada pedido traz só os dias que comprou. */
function valeDoMes(fatos: readonly FatoDoRelatorio[]): number {
  // Adds up the orders within each operator and then takes the largest result, not the sum across
  // operators. With 20000 + 10000 on one card and 30000 on another, the voucher is 30000, not
  // 60000.
  const cartoes = [...agruparPor(fatos, ({ operadora }) => operadora).values()]
  // Facts with a null vtPessoaCentavos count as 0 in the sum per card, so their own load is added
  // apart. If one of them loaded 5000, the 30000 above becomes 35000.
  const semOInteiro = fatos.filter(({ vtPessoaCentavos }) => vtPessoaCentavos === null)
  return Math.max(...cartoes.map(doCartao => somar(doCartao, 'vtPessoaCentavos'))) + somar(semOInteiro, 'cargaCentavos')
}

export const vtSalario: Montador = contexto => {
  const limite = parametrosDoPedidoBeneficio(contexto.base.config).vtAcimaDoSalarioPct
  const vales = valesDasPessoas(contexto)
  const fichas = mapaPorId(contexto.base.funcionarios)
  // Only positive salaries go on, which protects the division below. The rest are counted for the
  // notice instead of vanishing silently.
  const comSalario = vales.filter(([primeiro]) => Number(primeiro!.salarioCentavos) > 0)
  const semSalario = vales.length - comSalario.length
  const linhas = comSalario
    .flatMap(fatos => {
      const { funcionarioId, nome, competencia, cidade, salarioCentavos } = fatos[0]!
      const salario = salarioCentavos!
      const vt = valeDoMes(fatos)
      // Compares whole numbers without dividing, and being exactly at the limit isn't above it.
      // With a salary of 200000 and a limit of 10, a voucher of 20000 stays out and 20001 enters.
      // The latter shows as 10.0%, since pct is rounded to tenths.
      if (vt * 100 <= salario * limite) return []
      return {
        pessoa: nome,
        competencia,
        cidade,
        salario,
        vt,
        pct: Math.round((vt * 1000) / salario),
        posto: [...new Set(fatos.map(({ postoNome }) => postoNome))].join(', '),
        rota: fichas.get(funcionarioId)?.valeTransporte?.rotaResumo,
      }
    })
    .sort((a, b) => b.pct - a.pct || compararTexto(a.pessoa, b.pessoa))
  return {
    titulo: `Vale-transporte acima de ${limite}% do salário`,
    colunas: [
      PESSOA,
      COMPETENCIA,
      coluna('posto', 'Posto'),
      coluna('cidade', 'Mora em'),
      coluna('salario', 'Salário-base', 'centavos'),
      somada('vt', 'VT do mês'),
      coluna('pct', '% do salário', 'pct'),
      coluna('rota', 'Rota da ficha'),
    ],
    linhas,
    destaques: [
      contagem(`Pessoas-mês acima de ${limite}%`, linhas.length),
      quantia('VT delas no período', somar(linhas, 'vt')),
    ],
    avisos: [
      `O limite (${limite}%) é um número da empresa (Parâmetros DP → pedido de benefício). Aviso, não trava: confira o endereço e a rota — pode estar certo.`,
      ...avisoDaOperadora(contexto),
      ...avisoSe(
        semSalario,
        `${semSalario} pessoa(s)-mês sem salário-base na ficha congelada — sem salário não há porcentagem (veja "Pendências de cadastro").`,
      ),
    ],
    vazio: `Ninguém com VT acima de ${limite}% do salário neste período e filtro.`,
  }
}

/**
 * The order of the tests matters: having left comes before the other reasons, and both need a
 * balance other than zero. With a zero balance there is nothing left to return, so even someone
 * who left gets the "Já acertado" sentence. A negative balance is what the next order takes off.
 */
function fraseDoQueVolta(fato: FatoDoRelatorio, ficha: Funcionario | undefined, saldo: number): string {
  if (fato.saiu && saldo) return 'Não volta — a pessoa saiu (saldo de VT de desligado é decisão do advogado, P-10)'
  const porque = porQueNaoSeAcerta(ficha, fato)
  if (porque && saldo) return `Não volta — ${porque}`
  return saldo < 0
    ? 'Volta: sai do próximo pedido (acerto da conta corrente)'
    : 'Já acertado em pedido seguinte (ou compensado por cobertura)'
}

export const faltaNoTeto: Montador = contexto => {
  // Only the fact marked primeiroDaConta contributes its calculation, so an account spread over
  // several orders isn't added more than once. Calculations without clock records are left out,
  // and a person-month may end up with none.
  const vales = valesDasPessoas(contexto).map(fatos => ({
    fatos,
    apuradas: fatos.flatMap(({ primeiroDaConta, apurada }) =>
      primeiroDaConta && apurada && !apurada.semPonto ? apurada : [],
    ),
  }))
  const fichas = mapaPorId(contexto.base.funcionarios)
  const semApuracao = vales.filter(({ apuradas }) => !apuradas.length).length
  const linhas = vales
    .flatMap(({ fatos, apuradas }) => {
      // With no calculation, planned and realised are both 0 and the test below drops the row.
      // That also keeps Math.max further down from running on an empty list.
      const previsto = somar(apuradas, 'previstoCentavos')
      const realizado = somar(apuradas, 'realizadoCentavos')
      // The discount is added over all the facts, not just those with a calculation. With 30000
      // planned, 25000 realised and a discount of 12000, the row stays and 5000 is idle; with
      // 10000 realised it would leave.
      const desconto = somar(fatos, 'descontoCentavos')
      // Com o realizado abaixo do desconto, a falta reduz o desconto: já não é o teto que manda.
      if (realizado >= previsto || desconto <= 0 || realizado < desconto) return []
      const { funcionarioId, nome, competencia, postoNome } = fatos[0]!
      // Uses the largest count among the accounts, so two cards used on the same days don't double
      // them: 22 planned and 20 realised on both gives 2 days, not 4.
      const dias = (campo: 'diasPrevistos' | 'diasRealizados') => Math.max(...apuradas.map(conta => conta[campo]))
      const ficha = fichas.get(funcionarioId)
      // O que ficou nas duas empresas de quem se transferiu já se acertou, ou sai do mesmo pedido.
      const emTodas = ficha?.empresasAnteriores && !porQueNaoSeAcerta(ficha, fatos[0]!)
      // The key decides how wide the balance is: across companies for a transferred person whose
      // balance can be settled, or within the company otherwise.
      const chaveDe = emTodas ? chaveDoSaldo : chaveDoSaldoNaEmpresa
      // Several facts can point to the same account, so the keys are made distinct before reading
      // balances. An account without a balance counts as 0 in the sum.
      const contas = [...new Set(fatos.map(chaveDe))].map(chave => ({
        saldo: contexto.saldos.get(chave),
      }))
      return {
        pessoa: nome,
        competencia,
        posto: postoNome,
        previsto,
        realizado,
        desconto,
        parado: previsto - realizado,
        dias: Math.max(0, dias('diasPrevistos') - dias('diasRealizados')),
        volta: fraseDoQueVolta(fatos[0]!, ficha, somar(contas, 'saldo')),
      }
    })
    .sort((a, b) => b.parado - a.parado || compararTexto(a.pessoa, b.pessoa))
  // Recognises the rows by the start of the sentence written in fraseDoQueVolta, so changing that
  // wording changes this total.
  const perdidas = linhas.filter(({ volta }) => volta.startsWith('Não volta'))
  return {
    titulo: 'Falta que não devolve dinheiro (desconto no teto de 6%)',
    colunas: [
      PESSOA,
      COMPETENCIA,
      coluna('posto', 'Posto'),
      somada('dias', 'Dias não trabalhados', 'numero'),
      somada('previsto', 'VT comprado'),
      somada('realizado', 'VT realizado'),
      somada('desconto', 'Desconto do empregado (igual com ou sem falta)'),
      somada('parado', 'Parado no cartão — por conta da empresa'),
      coluna('volta', 'O dinheiro volta?'),
    ],
    linhas,
    destaques: [
      contagem('Pessoas-mês', linhas.length),
      quantia('Parado nos cartões', somar(linhas, 'parado'), 'a falta não mexeu no desconto'),
      quantia('Que não volta', somar(perdidas, 'parado'), 'de quem saiu da empresa'),
    ],
    avisos: [
      'O desconto do empregado é o menor entre 6% do salário e o custo do mês (Lei 7.418, art. 4º p.ú.). No teto, a falta não reduz o desconto: a passagem não usada é inteira da empresa. A conta corrente tira o que sobrou do próximo pedido de quem continua.',
      ...avisoDaOperadora(contexto),
      ...avisoSe(
        semApuracao,
        `${semApuracao} pessoa(s)-mês de VT sem apuração (mês não apurado ou sem ponto) — ficaram de fora. Apure em Conta Corrente de Benefícios.`,
      ),
    ],
    vazio: 'Ninguém faltou com o desconto já no teto neste período e filtro.',
  }
}
