import { somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { type Despesa, vencimentoDaDespesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { limparDocumento } from '@/data/texto/documento'
import { ehProvisaoDaFolha } from '@/folha/contas/categoriasDaFolha'
import { saldoAPagar } from '../../saldoDaDespesa'
import { pagaSeEmPartes } from '../linhas/folha'
import { documentoDoMemo, ehCompraNoDebito, LETRAS_DE_UM_NOME, partesDoNome, partesDoTexto } from '../linhas/memo'
import type { LinhaPorExplicar } from './baixasDaLinha'
import { nomeiaQuemRecebeu } from './dinheiroQueVolta'
import type { Recado } from './jaNosLivros'
import { comEncargosDoAtraso, ehDosEventos, JANELA_DE_DIAS } from './titulo'

/** O banco pode cortar até a primeira palavra. */
const comecoDe = (palavra = '') => palavra.slice(0, LETRAS_DE_UM_NOME)

/** De quem se compra sempre, o que é muito menos do que se lhe deve é quase sempre outra coisa. */
const MENOR_PARTE = 0.2

/**
 * A conta que se paga semanas antes ou depois, ou o resto dela, já está longe demais do vencimento para se oferecer como par; e a que se
 * paga em parte, ou com um desconto, tem outro valor. Se o banco nomeia quem a cobrou, não é uma despesa nova.
 */
export function procuradorDaContaDeQuemCobrou(despesas: readonly Despesa[]) {
  const preparar = () => {
    const abertas = despesas
      .filter(um => !ehDosEventos(um) && !ehProvisaoDaFolha(um) && !pagaSeEmPartes(um))
      .map(conta => ({ conta, saldo: saldoAPagar(conta), vence: vencimentoDaDespesa(conta)?.slice(0, 10) ?? '' }))
      .filter(({ saldo, vence }) => saldo > 0 && vence)
    return {
      porValor: agruparPor(abertas, ({ saldo }) => saldo),
      porDocumento: agruparPor(abertas, ({ conta }) => limparDocumento(conta.fornecedorDocumento)),
      porNome: agruparPor(abertas, ({ conta }) =>
        comecoDe(partesDoNome(conta.fornecedorNome || conta.descricao || '')[0]),
      ),
    }
  }
  let preparadas: ReturnType<typeof preparar> | undefined
  return ({ data, valorCentavos, memo }: LinhaPorExplicar): Recado[] => {
    preparadas ??= preparar()
    const { porValor, porDocumento, porNome } = preparadas
    if (!porValor.size) return []
    const { digitos } = documentoDoMemo(memo) ?? {}
    const doNome = new Set(digitos ? [] : partesDoTexto(memo).map(comecoDe))
    const doValor = porValor.get(-valorCentavos)?.filter(({ conta }) => nomeiaQuemRecebeu(memo, conta)) ?? []
    const deQuemCobrou = [
      ...((digitos && porDocumento.get(digitos)) || []),
      ...[...doNome].flatMap(parte => porNome.get(parte) ?? []),
    ]
    const comJuros = deQuemCobrou.filter(
      ({ conta, saldo }) =>
        comEncargosDoAtraso(conta, saldo, { data, valorCentavos }) && nomeiaQuemRecebeu(memo, conta),
    )
    const podeSerParte = ({ conta, saldo, vence }: (typeof deQuemCobrou)[number]) =>
      saldo > -valorCentavos &&
      saldo * MENOR_PARTE <= -valorCentavos &&
      vence <= somarDias(data, JANELA_DE_DIAS) &&
      !ehCompraNoDebito(memo) &&
      nomeiaQuemRecebeu(memo, conta)
    const emParte = () => deQuemCobrou.filter(podeSerParte).sort((a, b) => a.saldo - b.saldo)[0]
    const deve = [...doValor, ...comJuros].find(({ vence }) => vence < data) ?? doValor[0] ?? emParte()
    if (!deve) return []
    const aQuem = deve.conta.fornecedorNome || deve.conta.descricao
    const antesDeSePagar = `Há ${formatarCentavos(deve.saldo)} por pagar a ${aQuem}, com vencimento em ${diaBr(deve.vence)}. Se é esta conta,`
    const texto = `${antesDeSePagar} escolha-a em "conciliar uma parte": criar uma despesa a contaria duas vezes.`
    return [{ texto, antesDeSePagar, juntas: [deve.conta.id] }]
  }
}
