import { normalizarSituacao, SITUACAO_AFASTADO } from '@/cadastro/situacaoDaPessoa'
import { diaEMes } from '@/data/calendario/textos'
import { emLista } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import type { ContextoDaFolha } from '../../calculo/contexto'
import type { PessoaDaPrevia } from '../../calculo/pessoaDaPrevia'
import { pensaoDescontada, pensaoPedida } from '../../calculo/resultado'
import { pagoEmTermosSemEfeito } from '../../rescisao/rescisaoConfirmada'
import type { Conferencias } from './conferencia'

/** A ficha diz "Afastado", mas ninguém zerou a escala: o salário sai inteiro. O da licença-maternidade é mesmo para sair. */
export const afastadoComSalario = ({ func, r, apuracao }: PessoaDaPrevia): boolean =>
  normalizarSituacao(func.status) === SITUACAO_AFASTADO &&
  !r.avosDeAfastamento &&
  !r.maternidade &&
  !apuracao.diasTrabalhados

/** Ninguém paga salário à pessoa neste mês, por um afastamento: não há de onde descontar. */
const semDiaPago = ({ r }: PessoaDaPrevia): boolean => r.avosDeAfastamento > 0 && !r.avosPagos

/**
 * Do que ficou por descontar num mês sem salário, o que ainda se podia ter encerrado: o que já vinha de trás, e o adiantamento que a
 * pessoa recebeu, são devidos.
 */
function descontosSemSalario(pessoa: PessoaDaPrevia): number {
  const { descontoAdiado, descontoAnteriorQueNaoCoube = 0, adiantamentoQueNaoCoube = 0 } = pessoa.r
  return semDiaPago(pessoa) ? descontoAdiado - descontoAnteriorQueNaoCoube - adiantamentoQueNaoCoube : 0
}

/** A pensão da ficha só abate o imposto de renda: quem a retém é um desconto com esse nome. */
export const pensaoSemDesconto = (pessoa: PessoaDaPrevia): boolean =>
  !!pessoa.func.pensaoAlimenticiaCentavos && !pensaoDescontada(pessoa.r) && !semDiaPago(pessoa)

/** Quem muda a pensão num lado só, o da ficha ou o do desconto, fica com o imposto de outro valor. */
export const pensaoDeOutroValor = ({ r }: PessoaDaPrevia): boolean =>
  pensaoDescontada(r) > 0 && pensaoPedida(r) !== r.deducoesDoIrrf.pensaoCentavos

/** De quem afinal não saiu: os dias deste mês que o acerto da saída já lhe pagou. */
function leitorDoQueOTermoPagou({ registros, competencia }: ContextoDaFolha) {
  const doMes = [...registros.rescisoes, ...registros.rescisoesCanceladas].filter(({ dtDeslig }) =>
    dtDeslig.startsWith(competencia),
  )
  const termos = porPessoa(doMes)
  return ({ func }: PessoaDaPrevia): string =>
    emLista(
      pagoEmTermosSemEfeito(termos.get(func.id) ?? [], 'dias').map(
        ({ dtDeslig, valor }) => `${valor} no termo de ${diaEMes(dtDeslig)}`,
      ),
    )
}

/** O que se paga ou se desconta, e talvez não se deva, ou não seja tudo. */
export const doPagamento: Conferencias = contexto => [
  {
    nivel: 'ressalva',
    chave: 'afastamento-pendente',
    corrigeEm: 'ausencias',
    caso: p => !!p.pendenciaDoAfastamento,
    oQue: 'com afastamento à espera de uma resposta do DP',
  },
  {
    nivel: 'ressalva',
    chave: 'inss-sem-zerar',
    corrigeEm: 'ausencias',
    caso: p => p.doInssSemZerarDesde && `desde ${diaEMes(p.doInssSemZerarDesde)}`,
    oQue: 'com dias de afastamento que já são do INSS e ainda saem no salário: acerte-os em Ausências, na ficha',
  },
  {
    nivel: 'ressalva',
    chave: 'pensao-sem-desconto',
    caso: pensaoSemDesconto,
    oQue: 'com pensão alimentícia na ficha e nenhum desconto dela no mês',
  },
  {
    nivel: 'ressalva',
    chave: 'pensao-de-outro-valor',
    caso: pensaoDeOutroValor,
    oQue: 'com um desconto de pensão que não é o da ficha: o imposto de renda abate a da ficha',
  },
  {
    nivel: 'ressalva',
    chave: 'adiantamento-sem-fechar',
    caso: p => p.adiantamentoPresumido,
    oQue: 'com o adiantamento descontado pelo percentual da ficha, sem registro de que foi pago: feche o adiantamento do mês',
  },
  {
    nivel: 'ressalva',
    chave: 'afastado-com-salario',
    caso: afastadoComSalario,
    oQue: 'com a ficha em "Afastado" e o salário inteiro',
  },
  {
    nivel: 'ressalva',
    chave: 'ferias-estimadas',
    corrigeEm: 'ferias',
    caso: p => p.r.ferias?.recibos.some(({ pago }) => !pago),
    oQue: 'com férias no mês e o recibo ainda não pago',
  },
  {
    nivel: 'ressalva',
    chave: 'pago-em-termo-sem-efeito',
    caso: leitorDoQueOTermoPagou(contexto),
    oQue: 'com dias deste mês já pagos num termo que deixou de valer: desconte o que não se devolveu',
  },
  {
    nivel: 'ressalva',
    chave: 'va-fora-da-ficha',
    caso: p => p.vaForaDaFichaCentavos,
    oQue: 'sem o vale-alimentação que a convenção manda dar',
  },
  {
    nivel: 'ressalva',
    chave: 'descontos-sem-salario',
    caso: p => descontosSemSalario(p) && formatarCentavos(descontosSemSalario(p)),
    oQue: 'com descontos que ficam para o primeiro salário: se o INSS ou a própria pessoa os paga, encerre-os enquanto dura o afastamento',
  },
  {
    nivel: 'nota',
    chave: 'desconto-adiado',
    caso: p => p.r.descontoAdiado && !descontosSemSalario(p),
    oQue: 'com desconto que não coube e passa para o mês seguinte',
  },
]
