import { createHash } from 'node:crypto'
import type { Empresa } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { naData } from '@/data/passado/passado'
import { compararTexto } from '@/data/texto/basico'
import { raizDaInscricao } from '@/data/texto/documento'
import { trechosDaEmpresa } from '../../empregador/trechosDaEmpresa'
import { idDoEvento } from '../../montagem/idDoEvento'
import { type ElementoXml, textoDoXml } from '../../montagem/xml'
import type { AmbienteDoEvento } from '../../tipos'
import { doMaisVelhoAoMaisNovo, estaVivo } from '../conferencia'
import { type EventoReinf, type PreviaDaReinf, SEM_MES } from '../tipos'
import { infoCadastro, infoServPrest, montarR1000, montarR2020, montarR2099 } from './xmlDaReinf'

/** O que a empresa tem a declarar; `aceito` é a versão que a Receita já tem. */
export interface Declaracao {
  campos: Pick<
    EventoReinf,
    'tipo' | 'perApur' | 'resumo' | 'iniValid' | 'tomadorCnpj' | 'tomadorNome' | 'totais' | 'notas'
  >
  montar(evento: EventoReinf, aceito?: EventoReinf): string
  aceito?: EventoReinf
}

export interface PlanoDoMes {
  novas: Declaracao[]
  /** Ainda não saíram, e já não dizem a verdade. */
  superados: EventoReinf[]
  /** Já não dizem a verdade, mas podem estar na Receita: só com a resposta se sabe o que retificar. */
  semResposta: EventoReinf[]
  /** A Receita aceitou-os, e nenhuma nota de hoje os sustenta. */
  aExcluir: EventoReinf[]
}

const resumoDe = (corpo: ElementoXml, mais = '') =>
  createHash('sha256')
    .update(`${textoDoXml(corpo)}${mais}`)
    .digest('hex')

const assuntoDe = ({ tipo, tomadorCnpj = '' }: Declaracao['campos']) => `${tipo} ${tomadorCnpj}`

export const podeEstarNaReceita = ({ situacao, emDuvida }: EventoReinf): boolean =>
  situacao === 'enviando' || situacao === 'enviado' || !!emDuvida

/**
 * O cadastro que vale no mês, e as versões dele: uma mudança com data inclui outro a partir dela, e uma correção altera o que
 * a Receita tem. O primeiro mês escriturado por aqui só muda a validade do que começou depois dele.
 */
function cadastroDoMes(
  empresa: Empresa,
  perApur: Mes,
  vivos: readonly EventoReinf[],
  baseLegal: BaseParaCalculo,
): { declaracao: Declaracao; versoes: EventoReinf[] } {
  const inicio = empresa.reinf?.inicio ?? ''
  const trechos = trechosDaEmpresa(empresa, inicio, deEntao => textoDoXml(infoCadastro(deEntao, baseLegal)))
  const trechoDe = (mes = '') => trechos.findLast(({ desde }) => desde <= mes) ?? trechos[0]!
  const trecho = trechoDe(perApur)
  const doTrecho = vivos.filter(({ iniValid }) => trechoDe(iniValid) === trecho)
  const aceitos = doTrecho
    .filter(({ situacao }) => situacao === 'aceito')
    .sort((a, b) => compararTexto(a.iniValid ?? '', b.iniValid ?? ''))
  const [primeiro] = aceitos
  const aceito = aceitos.findLast(({ iniValid = '' }) => iniValid <= perApur) ?? primeiro
  const comecaAntes = aceito === primeiro && trecho.desde < (primeiro?.iniValid ?? '')
  const iniValid = comecaAntes ? trecho.desde : (aceito?.iniValid ?? trecho.desde)
  const cadastro = infoCadastro(naData(empresa, `${perApur}-01`), baseLegal)
  return {
    declaracao: {
      campos: { tipo: 'R-1000', perApur: SEM_MES, iniValid, resumo: resumoDe(cadastro, iniValid) },
      montar: (evento, anterior) => montarR1000(evento, cadastro, iniValid, anterior?.iniValid),
    },
    versoes: [...(aceito ? [aceito] : []), ...doTrecho.filter(({ situacao }) => situacao !== 'aceito')],
  }
}

function declaracoesDosTomadores({ perApur, eventos }: PreviaDaReinf) {
  return eventos.map((previa): Declaracao => {
    const { tomadorCnpj, tomadorNome, totais } = previa
    const servicos = infoServPrest(previa)
    const notas = previa.notas.map(({ faturaId, numero, tpServico }) => ({ faturaId, numero, tpServico }))
    return {
      campos: { tipo: 'R-2020', perApur, tomadorCnpj, tomadorNome, totais, notas, resumo: resumoDe(servicos) },
      montar: (evento, aceito) => montarR2020(evento, perApur, servicos, aceito?.recibo),
    }
  })
}

/** O que falta para a Receita ter o que as notas dizem. `eventos` são os do mês e os R-1000, de um ambiente só. */
export function planoDoMes(
  empresa: Empresa,
  previa: PreviaDaReinf,
  eventos: readonly EventoReinf[],
  baseLegal: BaseParaCalculo,
): PlanoDoMes {
  const emOrdem = doMaisVelhoAoMaisNovo(eventos.filter(estaVivo))
  const doTipo = (tipo: EventoReinf['tipo']) => emOrdem.filter(um => um.tipo === tipo)
  const cadastro = cadastroDoMes(empresa, previa.perApur, doTipo('R-1000'), baseLegal)
  const declaracoes = new Map(
    [cadastro.declaracao, ...declaracoesDosTomadores(previa)].map(uma => [assuntoDe(uma.campos), uma]),
  )
  const vivos = agruparPor([...cadastro.versoes, ...doTipo('R-2020')], assuntoDe)
  const plano: PlanoDoMes = { novas: [], superados: [], semResposta: [], aExcluir: [] }
  for (const assunto of new Set([...declaracoes.keys(), ...vivos.keys()])) {
    const [declaracao, versoes = []] = [declaracoes.get(assunto), vivos.get(assunto)]
    const aceito = versoes.findLast(({ situacao }) => situacao === 'aceito')
    const aberto = versoes.findLast(({ situacao }) => situacao !== 'aceito')
    if (aceito && !declaracao) plano.aExcluir.push(aceito)
    if (aberto && aberto.resumo === declaracao?.campos.resumo) continue
    if (aberto && podeEstarNaReceita(aberto)) plano.semResposta.push(aberto)
    else {
      if (aberto) plano.superados.push(aberto)
      if (declaracao && declaracao.campos.resumo !== aceito?.resumo) plano.novas.push({ ...declaracao, aceito })
    }
  }
  return plano
}

export const declaracaoDoFechamento = (perApur: Mes, prestouServicos: boolean): Declaracao => ({
  campos: { tipo: 'R-2099', perApur, resumo: '' },
  montar: evento => montarR2099(evento, perApur, prestouServicos),
})

/** O evento e o XML dele, ainda sem assinatura. A `sequencia` nunca se repete no mesmo segundo. */
export function eventoDaDeclaracao(
  { campos, montar, aceito }: Declaracao,
  { empresa, ambiente }: { empresa: Empresa; ambiente: AmbienteDoEvento },
  criadoEm: string,
  sequencia: number,
): { evento: EventoReinf; xml: string } {
  const idEvento = idDoEvento(1, empresa.cnpj, Date.parse(criadoEm), (sequencia % 99_999) + 1)
  const evento: EventoReinf = {
    id: idEvento,
    idEvento,
    empresaId: empresa.id,
    contribuinte: raizDaInscricao(1, empresa.cnpj),
    ambiente,
    ...campos,
    situacao: 'na_fila',
    retifica: !!aceito,
    ...(aceito && { substitui: aceito.id }),
    criadoEm,
  }
  return { evento, xml: montar(evento, aceito) }
}
