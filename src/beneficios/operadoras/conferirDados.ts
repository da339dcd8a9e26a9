/*
 * Checks one company's operator data and sorts what it finds into `faltas`, which stop the file,
 * and `avisos`, which do not. Every layout starts with the catalogue's own field check; only `vr`
 * goes on to rules that weigh several values together, such as products against PAT or the header
 * against the delivery places. Both routes yield the same item shape, with the tab and, where one
 * applies, the field, so a screen can lead straight to the spot.
 */
import { registrosDe } from '../transporte/valeTransporte'
import { partesDoRotulo } from './campos'
import { faltasNosDadosDaOperadora } from './dadosDaEmpresa'
import type { CodigoDaOperadora, DadosDaOperadora, ItemDaConferencia } from './tipos'
import { preenchido } from './valores'
import { conferirCabecalhoVR } from './vr/conferirCabecalho'
import { avisoDoLocalVR, centrosDeCustoVR, locaisDeEntregaVR } from './vr/locais'
import {
  avisoDoPatEDoProduto,
  CAMPO_DO_PRODUTO,
  PRODUTO_PADRAO,
  PRODUTOS_DA_VR,
  produtoDoVale,
  produtoVRDoPedido,
  valesPedidosNaVR,
} from './vr/produtos'

export type ConferenciaDosDados = Record<'faltas' | 'avisos', ItemDaConferencia[]>

interface DaEmpresa {
  dados: DadosDaOperadora
  cnpj: string
  razaoSocial: string
}

/**
 * The first item with a given `curto` wins, ignoring case, so the order of the incoming list
 * decides which wording survives.
 */
const umPorNome = (itens: ItemDaConferencia[]): ItemDaConferencia[] =>
  itens.filter((item, i) => itens.findIndex(({ curto }) => curto.toLowerCase() === item.curto.toLowerCase()) === i)

function conferirNaVR({ dados, cnpj, razaoSocial }: DaEmpresa, noPat: boolean | undefined): ConferenciaDosDados {
  const { faltas, avisos }: ConferenciaDosDados = { faltas: [], avisos: [] }
  for (const vale of valesPedidosNaVR(dados)) {
    const { aviso: texto, bloqueia } = produtoVRDoPedido(vale, dados)
    // `bloqueia` decides the list, not the tone of the text: the same product check can stop the
    // file or just inform.
    const lista = bloqueia ? faltas : avisos
    if (texto) lista.push({ curto: `produto do ${vale}`, texto, aba: 'essencial', campo: CAMPO_DO_PRODUTO[vale] })
  }
  const doPat = avisoDoPatEDoProduto(dados, noPat)
  if (doPat) avisos.push({ curto: 'produto e PAT', texto: doPat, aba: 'essencial' })

  const locais = locaisDeEntregaVR(dados)
  const produto = produtoDoVale('VR', dados)
  // An unknown product is swapped for the default here because `faltasNosDadosDaOperadora` already
  // reports it, and the header rules still need a known code. `locais[0]!` relies on the main
  // place coming first even when its code is blank.
  const cabecalho = conferirCabecalhoVR({
    cnpj,
    razaoSocial,
    localEntrega: locais[0]!.codigo,
    produto: PRODUTOS_DA_VR.has(produto) ? produto : PRODUTO_PADRAO.VR,
    locais: locais.flatMap(({ cadastro }) => cadastro ?? []),
    centrosDeCusto: centrosDeCustoVR(dados),
  })
  faltas.push(...cabecalho.bloqueios)
  avisos.push(...cabecalho.avisos)

  // The extra places are numbered after the main one, hence `i + 2`: `vrLocais[0]` is announced as
  // the "2º local".
  for (const [i, { codigo }] of registrosDe(dados.vrLocais).entries()) {
    const texto = `o ${i + 2}º local de entrega está sem código — preencha ou tire o local.`
    if (!preenchido(codigo)) faltas.push({ curto: 'código de um local', texto, aba: 'entrega' })
  }
  const doLocal = avisoDoLocalVR(dados)
  if (doLocal) avisos.push({ curto: 'nome do local', texto: doLocal, aba: 'entrega', campo: 'vrNomeLocal' })
  return { faltas, avisos }
}

export function conferirDadosDaOperadora(
  layout: CodigoDaOperadora,
  empresa: DaEmpresa,
  noPat: boolean | undefined,
): ConferenciaDosDados {
  // `vrProduto` takes the very `curto` that `conferirNaVR` builds for the VR, so if both checks
  // complain about the product, `umPorNome` keeps one item.
  const dosCampos = faltasNosDadosDaOperadora(layout, empresa.dados).map(
    ({ frase, campo: { chave, rotulo, aba } }) => ({
      curto: chave === 'vrProduto' ? 'produto do VR' : partesDoRotulo(rotulo).curto,
      texto: frase,
      aba,
      campo: chave,
    }),
  )
  if (layout !== 'vr') return { faltas: dosCampos, avisos: [] }
  const { faltas, avisos } = conferirNaVR(empresa, noPat)
  // Catalogue gaps go first, so they win over a VR item of the same name and head the label shown
  // on the operator's card.
  return { faltas: umPorNome([...dosCampos, ...faltas]), avisos }
}
