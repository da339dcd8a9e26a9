/*
 * Shows what the settings would put in a VR file before any order exists: places, centres, record
 * counts, products, credit day and card name. It goes by active postos, whereas the file goes by
 * the people in it, so the two can differ.
 */
import { soDigitos, textoAparado } from '@/data/texto/basico'
import type { CodigoPorPosto, DadosDaOperadora } from '../tipos'
import { normalizarCodigo, preenchido } from '../valores'
import { centrosDeCustoVR, locaisDeEntregaVR } from './locais'
import { produtoDoVale, valesPedidosNaVR } from './produtos'

export const DIA_DO_CREDITO_PADRAO = 5

/**
 * Blank, fractional or out-of-range days fall back to 5; whether the month has a day 31 is not
 * checked here.
 */
export function diaDoCreditoVR({ vrDiaCredito }: DadosDaOperadora): number {
  const dia = Number(vrDiaCredito)
  return Number.isInteger(dia) && dia >= 1 && dia <= 31 ? dia : DIA_DO_CREDITO_PADRAO
}

export function previaDoArquivoVR(dados: DadosDaOperadora, postos: readonly { id: string; ativo: boolean }[]) {
  // A blank codigo counts no postos, rather than being compared with postos that have none.
  const postosEm = (mapa: CodigoPorPosto | undefined, codigo: string) =>
    codigo ? postos.filter(({ id, ativo }) => ativo && normalizarCodigo(mapa?.[id]) === codigo).length : 0
  const locais = locaisDeEntregaVR(dados).map(({ codigo, padrao, cadastro }) => {
    const postos = postosEm(dados.vrLocalPorPosto, codigo)
    return { codigo, padrao, temCadastro: cadastro !== null, postos, vai: padrao || postos > 0 }
  })
  const centros = centrosDeCustoVR(dados)
    .filter(({ codigo }) => codigo)
    .map(({ codigo, nome }) => {
      const padrao = codigo === normalizarCodigo(dados.vrCentroPadrao)
      const postos = postosEm(dados.vrCentroPorPosto, codigo)
      return { codigo, nome: textoAparado(nome), padrao, postos, vai: padrao || postos > 0 }
    })
  // The CNPJ and e-mail records hang on the default place, so without its cadastro both count
  // zero.
  const doPadrao = (dado: unknown) => (locais[0]!.temCadastro && preenchido(dado) ? 1 : 0)
  return {
    locais,
    centros,
    registros: {
      locais: locais.filter(({ vai, temCadastro }) => vai && temCadastro).length,
      cnpj: doPadrao(soDigitos(dados.vrCnpjLocal)),
      emails: doPadrao(dados.vrEmailResponsavel1),
      centros: centros.filter(({ vai }) => vai).length,
    },
    produtoVR: produtoDoVale('VR', dados),
    produtoVA: valesPedidosNaVR(dados).includes('VA') ? produtoDoVale('VA', dados) : null,
    diaDoCredito: diaDoCreditoVR(dados),
    nomeNoCartao: dados.vrNomeNoCartao === 'abreviado' ? 'abreviado' : 'branco',
  }
}
