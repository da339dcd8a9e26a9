/*
 * Shows stock by item, place and size, for now or for a past day. The current position reads the
 * stored balances; a past one takes those same balances and subtracts what moved after that day.
 * movidoDepois adds up those movements, linhasDoItem combines them with the balances into rows,
 * and posicao filters, sorts and totals the result. Cost and minimum are today's in both cases.
 */
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import { dinheiroDoAlmox } from '../../itens/textosDoItem'
import { localCentralDoAlmoxarifado } from '../../saldos/locais'
import { emMilesimos, formatarQuantidade } from '../../saldos/quantidades'
import { chaveDaLinha, SEM_TAMANHO, saldoDoItem, situacaoDoSaldo } from '../../saldos/saldo'
import { rotuloDaCategoria } from '../../saldos/vocabulario'
import type { ItemDoAlmoxarifado, MovimentoDoAlmoxarifado } from '../../tiposDoMaterial'
import { colunaDeDinheiro, colunaDeQuantidade, colunaDoItem } from '../colunas'
import type { ColunaDoRelatorio, DadosDosRelatorios, RecorteDoRelatorio, ResultadoDoRelatorio } from '../modelo'
import { conta, daCategoria, juntos, nomeDoLocal, procurar, somaDeQuantidades } from './comum'

interface LinhaDaPosicao {
  item: ItemDoAlmoxarifado
  localId: string
  localNome: string
  tamanho: string | null
  saldo: number
  /** Nulos numa posição passada: o que se reservava naquele dia não ficou guardado. */
  reservado: number | null
  disponivel: number | null
  custoCentavos: number | null
  /**
   * Null without a known cost and also when the balance is zero or negative, so a negative row
   * does not lower the total.
   */
  valorCentavos: number | null
}

const numero = (valor: unknown): number => (typeof valor === 'number' && Number.isFinite(valor) ? valor : 0)
/**
 * The key is later split at its first '|', so a localId must not contain that character. A tamanho
 * may: 'a|42|B' gives 'a' and '42|B'.
 */
const chaveNoLocal = (localId: string, tamanho: string) => `${localId}|${tamanho}`

/** O que se moveu depois do dia, por lugar e tamanho de cada item. */
function movidoDepois(movimentos: readonly MovimentoDoAlmoxarifado[]): Map<string, Map<string, number>> {
  const porItem = agruparPor(movimentos, ({ itemId }) => itemId)
  return new Map(
    Array.from(porItem, ([itemId, dele]) => {
      const porLugar = new Map<string, number>()
      for (const { localId, tamanho, delta } of dele) {
        // A missing size becomes SEM_TAMANHO, so the key can match the one built from porLocal.
        const chave = chaveNoLocal(localId, tamanho || SEM_TAMANHO)
        porLugar.set(chave, emMilesimos((porLugar.get(chave) ?? 0) + delta))
      }
      return [itemId, porLugar]
    }),
  )
}

export function posicao(recorte: RecorteDoRelatorio, dados: DadosDosRelatorios): ResultadoDoRelatorio<LinhaDaPosicao> {
  const { data, localId: soNoLocal, categoria, busca, incluirZerados } = recorte
  const { hoje, itens, saldos, locais, veValores } = dados
  // Dates are compared as text, which needs them written year first. Today, a later day or a blank
  // date all mean the current position.
  const passada = !!data && data < hoje
  // Movements on the chosen day itself stay in the balance; only later days are undone.
  const depois = passada ? dados.movimentosDepois.filter(({ quando }) => quando.slice(0, 10) > data) : []
  const movidos = movidoDepois(depois)

  function linhasDoItem(item: ItemDoAlmoxarifado): LinhaDaPosicao[] {
    const guardado = saldos.get(item.id)
    const custo = guardado?.custoMedioCentavos
    const custoCentavos = Number.isInteger(custo) ? custo! : null
    const linha = (localId: string, tamanho: string, saldo: number, reservado: number): LinhaDaPosicao => ({
      item,
      localId,
      localNome: nomeDoLocal(localId, locais),
      tamanho: tamanho === SEM_TAMANHO ? null : tamanho,
      saldo,
      reservado: passada ? null : reservado,
      disponivel: passada ? null : emMilesimos(saldo - reservado),
      custoCentavos,
      valorCentavos: custoCentavos !== null && saldo > 0 ? Math.round(saldo * custoCentavos) : null,
    })
    const dele = movidos.get(item.id) ?? new Map<string, number>()
    const lugares = new Map(
      Object.entries(guardado?.porLocal ?? {}).flatMap(([localId, porTamanho]) =>
        Object.entries(porTamanho).map(([tamanho, quanto]) => [chaveNoLocal(localId, tamanho), quanto] as const),
      ),
    )
    // Both sets of keys are needed: a place with later movements but no stored balance would
    // otherwise be missing from the past position.
    const linhas = [...new Set([...lugares.keys(), ...dele.keys()])].flatMap(chave => {
      const corte = chave.indexOf('|')
      const localId = chave.slice(0, corte)
      const tamanho = chave.slice(corte + 1)
      if (soNoLocal && localId !== soNoLocal) return []
      const reservado = numero(lugares.get(chave)?.reservado)
      // A stored balance of 7 with later deltas of +5 and −2 gives 7 − 3 = 4. For the current
      // position dele is empty and the stored balance stands.
      const saldo = emMilesimos(numero(lugares.get(chave)?.saldo) - (dele.get(chave) ?? 0))
      // In the current position a zero balance with something reserved still shows. Past rows
      // carry no reservation, so today's must not keep them in the list.
      const vazia = saldo === 0 && (passada || reservado === 0)
      return vazia && !incluirZerados ? [] : linha(localId, tamanho, saldo, reservado)
    })
    // When zeros are asked for, an item left without rows still gets one zero row, in the chosen
    // place or else the central one. This applies to the current position only.
    if (linhas.length || !incluirZerados || passada) return linhas
    return [{ ...linha(soNoLocal || localCentralDoAlmoxarifado.id, SEM_TAMANHO, 0, 0), valorCentavos: null }]
  }

  // Inactive items are hidden now but kept for a past day, when they may still have had stock. A
  // missing ativo counts as active.
  const doRecorte = itens.filter(daCategoria(categoria)).filter(({ ativo }) => passada || ativo !== false)
  const achados = procurar(
    doRecorte,
    busca,
    ({ nome }) => nome,
    ({ codigo, marca }) => juntos(codigo, marca),
  )
  const linhas = achados
    .flatMap(linhasDoItem)
    .sort(
      (a, b) =>
        compararTexto(a.item.nome, b.item.nome) ||
        compararTexto(a.localNome, b.localNome) ||
        compararTexto(a.tamanho, b.tamanho),
    )
  // A Map keeps the last value set for a key, so walking the rows backwards leaves each item's
  // first row: A1, A2, B1 gives A1 and B1. Those rows alone show the minimum, and their count is
  // the number of items.
  const primeiras = new Set(new Map(linhas.toReversed().map(linha => [linha.item.id, linha])).values())
  // Judges the item's stored balance as a whole, not the row's, so all rows of an item get the
  // same answer even when one place is chosen.
  const abaixoDoMinimo = ({ item }: LinhaDaPosicao) =>
    situacaoDoSaldo(saldoDoItem(saldos.get(item.id)).saldo, item.minimo) === 'abaixo'
  const valor = linhas.reduce((soma, { valorCentavos }) => soma + (valorCentavos ?? 0), 0)
  const unidade = ({ item }: LinhaDaPosicao) => item.unidade || 'un'
  const colunas: (ColunaDoRelatorio<LinhaDaPosicao> | false)[] = [
    colunaDoItem(({ item }) => ({ item, nome: item.nome })),
    { id: 'categoria', titulo: 'Categoria', texto: ({ item }) => rotuloDaCategoria(item.categoria) },
    { id: 'local', titulo: 'Almoxarifado', texto: ({ localNome }) => localNome },
    { id: 'tamanho', titulo: 'Tamanho', texto: ({ tamanho }) => tamanho ?? '—' },
    colunaDeQuantidade('saldo', passada ? `Saldo em ${diaBr(data)}` : 'Saldo', {
      valor: ({ saldo }) => saldo,
      unidade,
      tom: ({ saldo }) => (saldo < 0 ? 'grave' : 'neutro'),
    }),
    !passada && colunaDeQuantidade('reservado', 'Reservado', { valor: ({ reservado }) => reservado }),
    !passada &&
      colunaDeQuantidade('disponivel', 'Disponível', {
        valor: ({ disponivel }) => disponivel,
        tom: ({ disponivel }) => ((disponivel ?? 0) <= 0 ? 'grave' : 'neutro'),
      }),
    colunaDeQuantidade('minimo', 'Mínimo do item', {
      valor: linha => (primeiras.has(linha) ? linha.item.minimo : null),
    }),
    veValores && colunaDeDinheiro('custo', 'Custo médio', ({ custoCentavos }) => custoCentavos),
    veValores && colunaDeDinheiro('valor', 'Valor', ({ valorCentavos }) => valorCentavos, valor),
  ]
  const noDia = diaBr(passada ? data : hoje)
  // In the units total a negative row counts as 0: balances of 5 and −2 add up to 5.
  return {
    linhas,
    colunas: colunas.filter(coluna => coluna !== false),
    chave: ({ item, localId, tamanho }) => `${localId}|${chaveDaLinha({ itemId: item.id, tamanho })}`,
    tomDaLinha(linha) {
      if (linha.saldo < 0) return 'grave'
      // abaixoDoMinimo reads today's balance, so it would say nothing about a past day.
      return !passada && abaixoDoMinimo(linha) ? 'atencao' : 'neutro'
    },
    resumo: [
      { rotulo: 'Itens', valor: formatarQuantidade(primeiras.size) },
      { rotulo: 'Combinações item, local e tamanho', valor: formatarQuantidade(linhas.length) },
      {
        rotulo: 'Unidades',
        valor: formatarQuantidade(somaDeQuantidades(linhas.map(({ saldo }) => Math.max(saldo, 0)))),
      },
      ...(veValores ? [{ rotulo: 'Valor pelo custo médio', valor: dinheiroDoAlmox(valor) }] : []),
    ],
    notas: [
      passada
        ? `Posição em ${noDia}, calculada a partir do livro de movimentos: o saldo de hoje menos ${conta(depois.length, 'movimento lançado', 'movimentos lançados')} depois dessa data. Reservas não são reconstruídas para datas passadas; o valor usa o custo médio de hoje.`
        : 'Posição de agora. Disponível = saldo − reservado (o reservado é o que requisições aprovadas já separaram).',
    ],
    tituloDoPapel: `Posição do estoque em ${noDia}`,
    vazio: incluirZerados
      ? 'Nenhum item neste recorte.'
      : 'Nenhum item com saldo neste recorte. Marque "Incluir itens zerados" para ver todos.',
  }
}
