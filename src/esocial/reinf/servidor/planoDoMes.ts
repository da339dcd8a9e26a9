import { createHash } from 'node:crypto'
import type { Empresa } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { raizDaInscricao } from '../../montagem/campos'
import { idDoEvento } from '../../montagem/idDoEvento'
import { type ElementoXml, textoDoXml } from '../../montagem/xml'
import type { AmbienteDoEvento } from '../../tipos'
import { doMaisVelhoAoMaisNovo, estaVivo } from '../conferencia'
import { type EventoReinf, type PreviaDaReinf, SEM_MES } from '../tipos'
import { infoCadastro, infoServPrest, montarR1000, montarR2020, montarR2099 } from './xmlDaReinf'

/** O que a empresa tem a declarar; `aceito` é a versão que a Receita já tem. */
export interface Declaracao {
  campos: Pick<EventoReinf, 'tipo' | 'perApur' | 'resumo' | 'iniValid' | 'tomadorCnpj' | 'tomadorNome' | 'totais'>
  montar(evento: EventoReinf, aceito?: EventoReinf): string
  aceito?: EventoReinf
}

export interface PlanoDoMes {
  novas: Declaracao[]
  /** Ainda não saíram, e já não dizem a verdade. */
  superados: EventoReinf[]
  /** Já não dizem a verdade, mas podem estar na Receita: só com a resposta se sabe o que retificar. */
  semResposta: EventoReinf[]
}

const resumoDe = (corpo: ElementoXml, mais = '') =>
  createHash('sha256')
    .update(`${textoDoXml(corpo)}${mais}`)
    .digest('hex')

const assuntoDe = ({ tipo, tomadorCnpj = '' }: Declaracao['campos']) => `${tipo} ${tomadorCnpj}`

export const podeEstarNaReceita = ({ situacao, emDuvida }: EventoReinf): boolean =>
  situacao === 'enviando' || situacao === 'enviado' || !!emDuvida

function declaracoesDoMes(empresa: Empresa, { perApur, eventos }: PreviaDaReinf, baseLegal: BaseParaCalculo) {
  const cadastro = infoCadastro(empresa, baseLegal)
  const iniValid = empresa.reinf?.inicio ?? ''
  const doContribuinte: Declaracao = {
    campos: { tipo: 'R-1000', perApur: SEM_MES, iniValid, resumo: resumoDe(cadastro, iniValid) },
    montar: (evento, aceito) => montarR1000(evento, cadastro, iniValid, aceito?.iniValid),
  }
  const dosTomadores = eventos.map((previa): Declaracao => {
    const { tomadorCnpj, tomadorNome, totais } = previa
    const servicos = infoServPrest(previa)
    return {
      campos: { tipo: 'R-2020', perApur, tomadorCnpj, tomadorNome, totais, resumo: resumoDe(servicos) },
      montar: (evento, aceito) => montarR2020(evento, perApur, servicos, aceito?.recibo),
    }
  })
  return new Map([doContribuinte, ...dosTomadores].map(uma => [assuntoDe(uma.campos), uma]))
}

/** O que falta para a Receita ter o que as notas dizem. `eventos` são os do mês e os R-1000, de um ambiente só. */
export function planoDoMes(
  empresa: Empresa,
  previa: PreviaDaReinf,
  eventos: readonly EventoReinf[],
  baseLegal: BaseParaCalculo,
): PlanoDoMes {
  const declaracoes = declaracoesDoMes(empresa, previa, baseLegal)
  const vivos = agruparPor(doMaisVelhoAoMaisNovo(eventos.filter(um => estaVivo(um) && um.tipo !== 'R-2099')), assuntoDe)
  const plano: PlanoDoMes = { novas: [], superados: [], semResposta: [] }
  for (const assunto of new Set([...declaracoes.keys(), ...vivos.keys()])) {
    const [declaracao, versoes = []] = [declaracoes.get(assunto), vivos.get(assunto)]
    const aceito = versoes.findLast(({ situacao }) => situacao === 'aceito')
    const aberto = versoes.findLast(({ situacao }) => situacao !== 'aceito')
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
