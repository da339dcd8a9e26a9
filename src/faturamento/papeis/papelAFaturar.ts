/*
 * Builds the printed report of items still to be invoiced and returns it as one document string.
 * The items are first sorted into age bands relative to hoje, then the same list feeds the totals
 * at the top and the table below. Names for client, contract and company come from lookup
 * functions supplied by the caller, so nothing is fetched here. All amounts stay in centavos until
 * they are formatted for the page.
 */
import type { Dia } from '@/data/calendario/dias'
import { mesBr, quantidadeComNome } from '@/data/calendario/textos'
import { dataDoPapel, dinheiroDoPapel } from '@/data/papel/blocos'
import { escaparHtml } from '@/data/papel/html'
import { nomeComApoio } from '@/data/papel/papelFinanceiro'
import { type RecorteDoRelatorio, relatorioDeLista, secaoDeFaixas } from '@/data/papel/relatorioDeLista'
import { type ColunaDeRegistros, comApoio, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import { idadesDoAFaturar, ROTULOS_DO_PRAZO } from '../emitir/leituraDoAFaturar'
import type { ItemAFaturar } from '../emitir/tipos'
import { somaDoCampo } from '../emitir/totais'

type Nome = (id: string | undefined) => string | undefined
/**
 * Restricting the field to these three names lets the columns and the highlights read amounts by
 * key, while the compiler rejects any field that is not one of them.
 */
type Valor = 'brutoCentavos' | 'retidoCentavos' | 'liquidoCentavos'

interface AFaturar extends RecorteDoRelatorio {
  itens: readonly ItemAFaturar[]
  hoje: Dia
  nomeDoCliente: Nome
  nomeDoContrato: Nome
  nomeDaEmpresa: Nome
}

function colunas({ nomeDoCliente, nomeDoContrato, nomeDaEmpresa }: AFaturar): ColunaDeRegistros<ItemAFaturar>[] {
  // Contract and company names are joined with ' · ', and a missing one is dropped together with
  // its separator: contract 'CT-1' with no company gives just 'CT-1'. The item's own description
  // appears when neither lookup returns a name.
  const deOnde = (item: ItemAFaturar) =>
    [nomeDoContrato(item.contratoId), nomeDaEmpresa(item.empresaId)].filter(Boolean).join(' · ') || item.descricao
  const dinheiro = (cabecalho: string, largura: string, campo: Valor): ColunaDeRegistros<ItemAFaturar> => ({
    cabecalho,
    largura,
    alinhamento: 'direita',
    celula: item => dinheiroDoPapel(item[campo]),
  })
  // Cells are HTML, so the plain text returned by texto is escaped here, once for every centred
  // column. Callbacks should therefore return raw text, not markup. A month or status without a
  // readable label falls back to its stored value.
  const aoCentro = (
    cabecalho: string,
    largura: string,
    texto: (item: ItemAFaturar) => string,
  ): ColunaDeRegistros<ItemAFaturar> => ({
    cabecalho,
    largura,
    alinhamento: 'centro',
    celula: item => escaparHtml(texto(item)),
  })
  return [
    {
      cabecalho: 'Cliente / contrato',
      celula: item => nomeComApoio(nomeDoCliente(item.clienteId) || '—', deOnde(item)),
    },
    aoCentro('Compet.', '9%', ({ competencia }) => mesBr(competencia) || competencia),
    dinheiro('Bruto', '13%', 'brutoCentavos'),
    dinheiro('Retenções', '12%', 'retidoCentavos'),
    dinheiro('Líquido', '13%', 'liquidoCentavos'),
    aoCentro('Data prevista', '11%', item => dataDoPapel(item.dataPrevista)),
    aoCentro('Situação', '10%', ({ situacao }) => ROTULOS_DO_PRAZO[situacao] ?? situacao),
  ]
}

export function papelAFaturar(dados: AFaturar): string {
  const { itens, hoje } = dados
  const { faixas } = idadesDoAFaturar(itens, hoje)
  // Adds up raw centavos and formats once at the end, so the highlight is the total of the amounts
  // and not of already formatted text.
  const soma = (campo: Valor) => dinheiroDoPapel(somaDoCampo(itens, campo))
  // One band with a non-zero count is enough to print the whole section, empty bands included.
  // With no counts the section is an empty string, and an empty list leaves just the table's own
  // message in the body.
  const idades = faixas.some(({ quantidade }) => quantidade)
    ? secaoDeFaixas('Há quanto tempo está parado', faixas, ({ brutoCentavos, quantidade }) =>
        comApoio(dinheiroDoPapel(brutoCentavos), quantidadeComNome(quantidade, 'item', 'itens')),
      )
    : ''
  return relatorioDeLista(dados, {
    relatorio: 'relatorio-a-faturar',
    titulo: 'Relatório · A faturar',
    tituloJanela: 'A faturar — relatório',
    rodape: 'Valores previstos pelo motor do faturamento — a fatura emitida é que vale',
    destaques: [
      { rotulo: 'Itens a faturar', valor: String(itens.length) },
      { rotulo: 'Bruto', valor: soma('brutoCentavos') },
      { rotulo: 'Retenções', valor: soma('retidoCentavos') },
      { rotulo: 'Líquido esperado', valor: soma('liquidoCentavos') },
    ],
    corpo: idades + tabelaDeRegistros(colunas(dados), itens, 'Nada a faturar neste recorte.'),
    linhas: itens.length,
  })
}
