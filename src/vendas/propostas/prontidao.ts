/*
 * Turns a proposal and its price result into a readiness checklist and a list of the sections the
 * document would carry. passosDaProposta is the entry point: it judges the steps from the
 * proposal's own fields and the priced rows, then hands the same price result to
 * conteudoDoDocumento. Both halves ask postosProntos, so the postos step and the sections that
 * depend on it cannot disagree. No state is kept between calls.
 */
import { normalizarTexto } from '@/data/texto/basico'
import type { ResultadoDoPreco } from '../precos/tipos'
import type { Proposta } from './tipos'

export interface PassoDaProposta {
  id: 'cliente' | 'postos' | 'abertura' | 'supervisor' | 'convencao'
  titulo: string
  ajuda: string
  pronto: boolean
}

/**
 * Both tests count: a result marked completo with no linhas is still not ready.
 */
const postosProntos = ({ completo, linhas }: Pick<ResultadoDoPreco, 'completo' | 'linhas'>): boolean =>
  completo && linhas.length > 0

/** O que o documento vai levar, como a proposta está. */
function conteudoDoDocumento({ linhas, estrutura, ...resultado }: ResultadoDoPreco): string[] {
  const prontos = postosProntos({ linhas, ...resultado })
  // The patterns below are lower case and unaccented ('servicos gerais'), so they have to be
  // tested against the normalised name, not the raw cargo.
  const cargos = linhas.map(({ cargo }) => normalizarTexto(cargo))
  // The patterns passed in carry no g flag; with one, test() would remember its position from one
  // cargo to the next and miss matches.
  const tem = (padrao: RegExp) => cargos.some(cargo => padrao.test(cargo))
  const comNoturno = linhas.some(({ detalhe }) => detalhe.noturnoCentavos > 0)
  // Two or more rows are enough; a single row needs some adicionaisCentavos above zero, or there
  // is nothing to open up.
  const abreARemuneracao = linhas.length > 1 || linhas.some(({ detalhe }) => detalhe.adicionaisCentavos > 0)
  // The order here is the order of the result. The entries chosen by cargo, equipment or armament
  // do not wait for prontos, so they show even while the price is incomplete.
  const partes: [texto: string, entra: boolean][] = [
    ['Escopo posto a posto, com o dimensionamento explicado', prontos],
    [`Remuneração aberta por função${comNoturno ? ' (com o adicional noturno)' : ''}`, prontos && abreARemuneracao],
    ['Metodologia de implantação em 4 etapas', prontos],
    ['Atribuições do vigilante (Lei 14.967)', tem(/vigil/)],
    ['Atribuições do porteiro / controlador', tem(/porteir|controlador/)],
    ['Rotinas do ASG por frequência', tem(/servicos gerais|asg|limpeza|servente/)],
    ['Atribuições do bombeiro civil (Lei 11.901)', tem(/bombeiro|brigad/)],
    ['Medição por 5 indicadores com meta e consequência', prontos],
    ['Proteção do contratante (comprovantes mensais, Súmula 331)', prontos],
    ['Composição do preço, o que inclui e o que não inclui', prontos],
    ['Os equipamentos que entram com o serviço', !!estrutura?.detalhe.linhas.length],
    [
      'Regime de armamento (autorização da PF e seguro)',
      linhas.some(({ armamento }) => armamento === 'armado' || armamento === 'nao-letal'),
    ],
  ]
  // flatMap drops the empty arrays and keeps each text whole, since it flattens arrays and not
  // strings.
  return partes.flatMap(([texto, entra]) => (entra ? texto : []))
}

type PropostaConferida = Pick<Proposta, 'clienteId' | 'abertura' | 'supervisor' | 'convencao'>

export function passosDaProposta(proposta: PropostaConferida, resultado: ResultadoDoPreco) {
  // Undefined, empty and blank-only texts all count as not written.
  const escrito = (texto: string | undefined) => !!texto?.trim()
  const passos: PassoDaProposta[] = [
    { id: 'cliente', titulo: 'Cliente', ajuda: 'para quem é a proposta', pronto: !!proposta.clienteId },
    {
      id: 'postos',
      titulo: 'Os postos',
      ajuda: 'função, quantidade e escala — o preço sai daqui',
      pronto: postosProntos(resultado),
    },
    {
      id: 'abertura',
      titulo: 'A frase de abertura',
      ajuda: 'o slide mais lido; prova que alguém olhou este cliente',
      pronto: escrito(proposta.abertura),
    },
    {
      id: 'supervisor',
      titulo: 'Supervisor',
      ajuda: 'quem vai atender, com nome — o maior anti-template',
      pronto: escrito(proposta.supervisor?.nome),
    },
    {
      id: 'convencao',
      titulo: 'Convenção',
      ajuda: 'sem ela o comprador não sabe se o preço é real',
      pronto: escrito(proposta.convencao?.nome),
    },
  ]
  return {
    passos,
    conteudo: conteudoDoDocumento(resultado),
    prontos: passos.filter(({ pronto }) => pronto).length,
    total: passos.length,
  }
}
