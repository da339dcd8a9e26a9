/*
 * Decides which instrument governs one person on one date, and collects the reasons in order. A
 * manual exception comes first; failing that, the job's category is found, then the company's
 * accords for it, then the convention of the place. Each step returns a partial Decisao, and
 * enquadrarPessoa fills the gaps with null or empty lists and looks up the union's CNPJ. What goes
 * to the eSocial is a separate step over that result, since an expired convention can still name a
 * union.
 */
import { nomesDoCargo, procurarCargo } from '@/cadastro/cargos'
import { categoriaSindicalDoCargo } from '@/cadastro/cargos/categoriaDoCargo'
import { categoriaDaFuncaoNaEmpresa, NOMES_DAS_CATEGORIAS } from '@/cadastro/cargos/categorias'
import { chaveDoNome } from '@/cadastro/cargos/nomeDeCargo'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { soDigitos } from '@/data/texto/basico'
import { apagadaDesde, apagadaEm, type Instrumento, ultimaVersaoVencida, versaoVigente } from '../instrumentos'
import { alcanceDoAcordo } from './abrangencia'
import { type CategoriaUsada, convencaoPeloLocal, emVigor } from './convencaoPeloLocal'
import { excecaoNaData } from './excecoes'
import { indiceDoRegistro, instrumentosDaEmpresa, instrumentosDoPosto, type ReguaSindical, umaVezPor } from './registro'
import { somarAcordosPorTema } from './somas'
import type {
  Decisao,
  EnquadramentoNaData,
  InstrumentoEmVigor,
  PedidoDeEnquadramento,
  PessoaDaRegua,
  PostoDaRegua,
} from './tipos'

/** O que o eSocial leva de quem não tem sindicato da categoria. */
export const CNPJ_DO_MINISTERIO_DO_TRABALHO = '37115367003500'

/**
 * Accepts exactly 14 digits once the mask is removed: 12.345.678/0001-90 becomes 12345678000190,
 * and a number one digit short gives null. Only the length is tested.
 */
export const cnpjInteiro = (cnpj: unknown): string | null => (soDigitos(cnpj).length === 14 ? soDigitos(cnpj) : null)

export const funcaoPeloNome = umaVezPor(procurarCargo)

/** A parte do pedido que sai do cadastro, da pessoa e do posto. */
export const pedidoDaPessoa = (
  { sindicatos, instrumentos }: ReguaSindical,
  pessoa: PessoaDaRegua,
  posto: PostoDaRegua | null,
) => ({
  sindicatos,
  instrumentos,
  pessoa,
  empresa: pessoa.empresaId
    ? { id: pessoa.empresaId, instrumentos: instrumentosDaEmpresa(instrumentos, pessoa.empresaId) }
    : null,
  posto: posto && {
    id: posto.id,
    nome: posto.nome,
    uf: posto.uf,
    municipio: posto.municipio,
    convencoes: posto.convencoes,
    instrumentos: posto.id ? instrumentosDoPosto(instrumentos, posto.id) : null,
  },
})

export const somarOsAcordos = (acordos: readonly InstrumentoEmVigor[]) =>
  somarAcordosPorTema(
    acordos.map(({ instrumento: { id, nome }, versao }) => ({ id, nome, clausulas: versao.clausulas })),
  )

/**
 * Tries three sources and stops at the first that answers: the category this company gives the job
 * (only with valeCategoriaPorEmpresa on), the job's own category in the table, then the one
 * deduced from the job title. The linha tells which one spoke, and is kept even when no category
 * is found.
 */
function categoriaDaPessoa(pedido: PedidoDeEnquadramento): { categoria: CategoriaUsada | null; linha: string } {
  const { cargo, empresaId } = pedido.pessoa
  const funcao = funcaoPeloNome(pedido.funcoes)(cargo)
  // diferenciada is read from the job in the table, whichever source gave the name; a title that
  // is not in the table counts as false.
  const usar = (nome: string, linha: string) => ({
    categoria: { nome, chave: chaveDoNome(nome), diferenciada: funcao?.categoriaDiferenciada === true },
    linha,
  })
  const naEmpresa = pedido.valeCategoriaPorEmpresa && categoriaDaFuncaoNaEmpresa(funcao, empresaId)
  if (naEmpresa) return usar(naEmpresa, `nesta empresa, a função "${cargo}" é da categoria ${naEmpresa}`)
  const propria = funcao?.categoriaSindical?.trim()
  if (propria) return usar(propria, `a função "${cargo}" é da categoria ${propria}`)
  const { categoria, porque } = categoriaSindicalDoCargo(cargo, pedido.enquadramentoDeHoje ?? {})
  return categoria ? usar(NOMES_DAS_CATEGORIAS[categoria], porque) : { categoria: null, linha: porque }
}

function peloAcordoOuPeloLocal(pedido: PedidoDeEnquadramento, categoria: CategoriaUsada): Decisao {
  const { pessoa, posto, data, nomesDosPostos } = pedido
  const quem = {
    cargo: pessoa.cargo,
    nomesDoCargo: nomesDoCargo(funcaoPeloNome(pedido.funcoes), pessoa.cargo ?? ''),
    postoId: posto?.id,
    postoNome: posto?.nome,
  }
  const foraDaAbrangencia: EnquadramentoNaData['foraDaAbrangencia'] = []
  const daEmpresa = emVigor(indiceDoRegistro(pedido).acordos(categoria.chave, pessoa.empresaId ?? ''), data)
  // This filter also records. An accord whose scope leaves the person out is noted in
  // foraDaAbrangencia, yet it is dropped only when valeAbrangencia is on. The list must be
  // complete before deFora reads it.
  const acordos = daEmpresa.filter(({ instrumento, versao }) => {
    const { motivo } = alcanceDoAcordo(versao.abrangencia, quem, instrumento.nome, id => nomesDosPostos?.get(id) ?? id)
    if (motivo) foraDaAbrangencia.push({ instrumento, motivo })
    return !motivo || !pedido.valeAbrangencia
  })
  const deFora = pedido.valeAbrangencia ? foraDaAbrangencia.map(({ motivo }) => motivo) : []
  // Worked out even when an accord wins, because it then becomes convencaoDeBase.
  const local = convencaoPeloLocal(pedido, categoria)
  const [primeiro, ...outros] = acordos
  if (!primeiro) return { ...local, foraDaAbrangencia, porque: [...deFora, ...local.porque] }

  const { instrumento, versao } = primeiro
  const porque = [
    ...deFora,
    `${instrumento.nome}, acordo da empresa vigente de ${diaBr(versao.vigenteDe)} a ${diaBr(versao.vigenteAte)}, prevalece sobre a convenção (CLT art. 620)`,
  ]
  // With accords A and B in force and the rule off, A decides alone and the reasons say B is left
  // out. With it on, A is still the instrumento, but acordosSomados holds both. A single accord is
  // never marked as summed.
  const somados = pedido.valeVariosAcordos && outros.length > 0
  if (outros.length) {
    const nomes = outros.map(outro => outro.instrumento.nome).join(' e ')
    porque.push(somados ? `soma-se, por tema, com ${nomes}` : `vale só o primeiro acordo: fica de fora ${nomes}`)
  }
  return {
    motivo: 'acordo',
    instrumento,
    versao,
    porque,
    foraDaAbrangencia,
    convencaoDeBase:
      local.instrumento && local.versao ? { instrumento: local.instrumento, versao: local.versao } : null,
    ...(somados && { acordosSomados: acordos, conflitosDosAcordos: somarOsAcordos(acordos).conflitos }),
  }
}

function pelaCategoria(pedido: PedidoDeEnquadramento, ...antes: string[]): Decisao {
  const { categoria, linha } = categoriaDaPessoa(pedido)
  if (!categoria) return { motivo: 'sem-categoria', porque: [...antes, linha] }
  const decisao = peloAcordoOuPeloLocal(pedido, categoria)
  return { ...decisao, porque: [...antes, linha, ...decisao.porque] }
}

function porqueSaiu(instrumento: Instrumento | null, dia: Dia): string {
  const desde = instrumento && apagadaDesde(instrumento, dia)
  return desde ? `${instrumento.nome} foi apagada a partir de ${diaBr(desde)}` : 'o instrumento dela saiu do cadastro'
}

/**
 * An exception without an instrument means no union, and the ministry's CNPJ is used. If its
 * instrument is gone or deleted by the date, the rule decides again and the reason for that goes
 * first. If the instrument exists but has no version in force, the exception still stands and the
 * text asks for the new version.
 */
function decidir(pedido: PedidoDeEnquadramento): Decisao {
  const excecao = excecaoNaData(pedido.pessoa.enquadramentoSindical, pedido.data)
  if (!excecao) return pelaCategoria(pedido)
  const manual = `exceção manual desde ${diaBr(excecao.desde)} (${excecao.motivo})`
  if (!excecao.instrumentoId)
    return {
      motivo: 'sem-sindicato',
      cnpjSindCategProf: CNPJ_DO_MINISTERIO_DO_TRABALHO,
      porque: [`${manual}: sem sindicato da categoria — o eSocial leva o CNPJ do MTE`],
    }
  const instrumento = indiceDoRegistro(pedido).instrumento(excecao.instrumentoId)
  if (!instrumento || apagadaEm(instrumento, pedido.data))
    return pelaCategoria(pedido, `${manual}: ${porqueSaiu(instrumento, pedido.data)}, e a régua volta a decidir`)
  const versao = versaoVigente(instrumento, pedido.data)
  const semVersao = versao ? '' : `, que está sem versão vigente em ${diaBr(pedido.data)} — cadastre a versão nova`
  return { motivo: 'excecao', instrumento, versao, porque: [`${manual}: segue ${instrumento.nome}${semVersao}`] }
}

/** Que instrumento rege a pessoa na data, e por quê. A régua nunca faz sozinha uma escolha jurídica. */
export function enquadrarPessoa(pedido: PedidoDeEnquadramento): EnquadramentoNaData {
  const decisao = decidir(pedido)
  const { instrumento = null, porque } = decisao
  const sindicato = instrumento && indiceDoRegistro(pedido).sindicato(instrumento.sindicatoLaboralId)
  const cnpjSindCategProf = decisao.cnpjSindCategProf ?? cnpjInteiro(sindicato?.cnpj)
  // decidir hands over a porque array built for this call, so adding to it changes no other
  // answer.
  if (instrumento && !cnpjSindCategProf)
    porque.push(
      `o sindicato "${sindicato?.nome ?? '?'}" está sem CNPJ válido — cadastre em Sindicatos e convenções antes de mandar ao eSocial`,
    )
  // Without an instrument this is NaN, and a null month becomes 0; neither passes the 1 to 12
  // test, so dtBase comes out null.
  const mes = Number(instrumento?.dataBaseMes)
  return {
    motivo: decisao.motivo,
    instrumento,
    versao: decisao.versao ?? null,
    sindicato,
    cnpjSindCategProf,
    dtBase: Number.isInteger(mes) && mes >= 1 && mes <= 12 ? mes : null,
    porque,
    candidatos: decisao.candidatos ?? [],
    convencaoDeBase: decisao.convencaoDeBase ?? null,
    acordosSomados: decisao.acordosSomados ?? null,
    conflitosDosAcordos: decisao.conflitosDosAcordos ?? [],
    foraDaAbrangencia: decisao.foraDaAbrangencia ?? [],
  }
}

export interface SindicatoNoEsocial {
  cnpj: string | null
  dtBase: number | null
}

/**
 * O que o governo ouve da pessoa. A convenção que acabou já não dá nada, mas não muda ninguém de categoria: até se assinar a nova, o
 * sindicato é o que a pessoa teria no último dia dela.
 */
export function sindicatoNoEsocial(pedido: PedidoDeEnquadramento, noDia: EnquadramentoNaData): SindicatoNoEsocial {
  // Only the first candidate is looked at; with any motive other than vencida there is none, and
  // the day's own answer stands.
  const [ultima] = noDia.motivo === 'vencida' ? noDia.candidatos : []
  const versao = ultima && ultimaVersaoVencida(ultima, pedido.data)
  // A exceção manual que já não vale no dia também não conta no de antes.
  const pessoa = { ...pedido.pessoa, enquadramentoSindical: [] }
  // For a convention that ended on 2026-04-30 and a request for 2026-06-15, the rule runs again as
  // of 2026-04-30 and that CNPJ and dtBase are used. The second run is enquadrarPessoa, not this
  // function, so it goes back only once.
  const { cnpjSindCategProf: cnpj, dtBase } = versao
    ? enquadrarPessoa({ ...pedido, pessoa, data: versao.vigenteAte })
    : noDia
  return { cnpj, dtBase }
}
