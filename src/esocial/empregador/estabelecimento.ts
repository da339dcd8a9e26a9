/*
 * Turns a company record into the S-1005 establishment event in two steps. The first step copies
 * the needed fields out of the record; the second checks them and writes the XML. Every check
 * reports to one shared collector instead of stopping at the first problem, and that collector is
 * handed to montarComPendencias together with the callback that builds the XML.
 */
import { cnaeDaEmpresa } from '@/cadastro/empresas/cnaeDaEmpresa'
import { ColetorDePendencias } from '@/cadastro/esocial/pendencia'
import type { Empresa } from '@/cadastro/tipos'
import { cnpjValido, limparDocumento, raizDaInscricao } from '@/data/texto/documento'
import { cortarTexto } from '../montagem/campos'
import { type ContextoDaMontagem, conferirContextoDaMontagem, escreverEvento } from '../montagem/contexto'
import { localDaCorrecao } from '../montagem/local'
import { montarComPendencias, type ResultadoDaMontagem, semEntrada } from '../montagem/resultado'
import { elementoXml } from '../montagem/xml'
import { inicioDaValidade } from './dadosDaEmpresa'
import {
  conferirValidade,
  type EntradaDeTabela,
  elementoDaOperacao,
  grupoDeIdentificacao,
  operacaoDaTabela,
} from './tabela'

export interface EntradaDoEstabelecimento extends EntradaDeTabela {
  razaoSocial: string
  cnpj: string
  cnaePrep: string
  fapForaDaBase?: string
  temProcessoRatFap?: boolean
}

export function entradaDoEstabelecimento(empresa: Empresa): EntradaDoEstabelecimento {
  // An empty text spreads nothing into the result, so the key is absent instead of blank.
  const fapForaDaBase = cortarTexto(empresa.esocial?.fapForaDaBase)
  return {
    empresaId: empresa.id,
    razaoSocial: empresa.nome,
    iniValid: inicioDaValidade(empresa),
    fimValid: null,
    cnpj: limparDocumento(empresa.cnpj),
    cnaePrep: cnaeDaEmpresa(empresa),
    ...(fapForaDaBase && { fapForaDaBase }),
  }
}

/** Com as quatro casas do leiaute; nulo fora de 0,5 a 2. */
export function fapDoEstabelecimento(valor: unknown): string | null {
  // Number reads only the dot as decimal mark, so "1,25" becomes "1.25" first.
  const texto = cortarTexto(valor).replace(',', '.')
  const fap = Number(texto)
  // The pattern admits at most four decimals, so toFixed only pads and never rounds: "0.5" gives
  // "0.5000". "1.23456" fails the pattern, "2.0001" fails the range, and an empty text fails both.
  return /^\d(\.\d{1,4})?$/.test(texto) && fap >= 0.5 && fap <= 2 ? fap.toFixed(4) : null
}

export function montarS1005(
  entrada: EntradaDoEstabelecimento | null | undefined,
  contexto: ContextoDaMontagem,
): ResultadoDaMontagem {
  // Created before the null check, so that a missing entry is also reported through it.
  const coletor = new ColetorDePendencias({ empresaId: entrada?.empresaId })
  conferirContextoDaMontagem(contexto, coletor, 'evtTab')
  if (!entrada)
    return semEntrada(
      coletor,
      's1005.entrada',
      'Os dados do estabelecimento não chegaram ao montador.',
      localDaCorrecao.central(),
    )
  const { empresaId, cnpj, cnaePrep, fapForaDaBase } = entrada
  const impede = (chave: string, frase: string, campo: string) =>
    coletor.impede(`empresa.${chave}`, frase, localDaCorrecao.empresa(empresaId, campo))
  const operacao = operacaoDaTabela(contexto, coletor)
  const fap = fapDoEstabelecimento(fapForaDaBase)

  conferirValidade(coletor, entrada, 'o estabelecimento', 's1005.validade')
  // The roots are compared only once the CNPJ is valid, so a mistyped number yields one pendency
  // and not two.
  if (!cnpjValido(cnpj)) impede('cnpj', `O CNPJ do estabelecimento "${cnpj}" não é válido.`, 'cnpj')
  else if (raizDaInscricao(1, cnpj) !== raizDaInscricao(1, contexto?.empregador?.nrInsc))
    impede('raiz', 'O estabelecimento não pertence à raiz de CNPJ do empregador deste envio.', 'cnpj')
  // An exclusion needs no CNAE, but the CNPJ and validity checks above still apply to it.
  if (operacao !== 'exclusao' && !/^\d{7}$/.test(cnaePrep))
    impede(
      'cnae',
      'Falta o CNAE preponderante do estabelecimento (7 dígitos — a atividade que ocupa mais empregados; é dele que sai o RAT).',
      'cnaePreponderante',
    )
  if (entrada.temProcessoRatFap)
    impede(
      'processoRatFap',
      'RAT/FAP diferente do da lei exige o processo no S-1070, que o sistema ainda não envia. Declare pelo portal ou aguarde.',
      'esocial',
    )
  // A null fap can mean absent or unreadable; testing the raw text too keeps an absent FAP from
  // blocking.
  if (fapForaDaBase && !fap)
    impede('fap', `O FAP "${fapForaDaBase}" não serve: vai de 0,5000 a 2,0000, com até 4 casas.`, 'fapForaDaBase')

  return montarComPendencias(coletor, () => {
    const identificacao = grupoDeIdentificacao('ideEstab', entrada, [
      elementoXml('tpInsc', '1'),
      elementoXml('nrInsc', limparDocumento(cnpj)),
    ])
    // Without an own FAP the whole aliqGilrat group is left out.
    const dados = elementoXml('dadosEstab', [
      elementoXml('cnaePrep', cnaePrep),
      fap ? elementoXml('aliqGilrat', [elementoXml('fap', fap)]) : null,
    ])
    return escreverEvento(contexto, { raiz: 'evtTabEstab', especie: 'evtTab' }, [
      elementoXml('infoEstab', [elementoDaOperacao(operacao, identificacao, dados, entrada)]),
    ])
  })
}
