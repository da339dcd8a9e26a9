/*
 * Generates the sample leads for the demonstration, from old closed deals to recent open ones. The
 * index of a lead decides its age, final stage, seller and next action, while a sorteio created
 * from its id supplies the remaining variety. Each lead starts as a plain record in the first
 * stage, is walked through the funnel with the same moverLead and registrarAtividade used
 * elsewhere, and gets its next action last.
 */
import { registrarAtividade } from '@/cadastro/clientes/lead/registrarAtividade'
import {
  ETAPAS_ABERTAS,
  type EtapaAberta,
  type EtapaDoFunil,
  MOTIVOS_DE_PERDA,
  type Oportunidade,
  type TipoDeAtividade,
} from '@/cadastro/clientes/lead/tipos'
import type { Cliente } from '@/cadastro/tipos'
import { type Dia, diaDaSemana, somarDias } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import { familiaDeExemplo } from '@/data/demonstracao/nomes'
import { cnpjDeExemplo, telefoneDeExemplo } from '@/data/demonstracao/numeros'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { criarSorteio, type Sorteio } from '@/data/demonstracao/sorteio'
import { acaoSugeridaDaEtapa, estaAberto, moverLead, ordemDaEtapa } from './etapas'
import { ORIGENS } from './painel/opcoes'

const LUGARES =
  'Vista do Canal|Campo Largo|Jardim das Acácias|Pedra Bonita|Porto Novo|Monte Verde|Lagoa Mansa|Três Irmãos|Boa Esperança|Costa Dourada|Alto da Serra|Nova Aurora|Santa Rosa|Ilha Grande|Rio Manso|Bela Vista|Ponta da Areia|Vale do Sol|Morro Azul|Recanto dos Ipês'.split(
    '|',
  )

const RAMOS = [
  { nome: 'Condomínio', segmento: 'Condomínio residencial', cargo: 'Síndica', servicos: ['Portaria', 'Ronda'] },
  { nome: 'Centro Empresarial', segmento: 'Condomínio comercial', cargo: 'Gestor predial', servicos: ['Recepção'] },
  { nome: 'Indústria', segmento: 'Indústria', cargo: 'Gerente de operações', servicos: ['Vigilância desarmada'] },
  { nome: 'Colégio', segmento: 'Escola', cargo: 'Diretora', servicos: ['Portaria', 'Limpeza e conservação'] },
] as const

const CIDADES = ['Rio de Janeiro', 'Niterói', 'Duque de Caxias', 'São Gonçalo', 'Petrópolis'] as const
const CONCORRENTES = ['Guarda Forte', 'Sentinela Sul', 'Limpa Mais', 'Equipe própria'] as const

/**
 * One entry is drawn for each stage a lead passes through, so no list here may be empty.
 */
const O_QUE_ACONTECEU: Record<EtapaAberta, readonly { tipo: TipoDeAtividade; texto: string; resultado?: string }[]> = {
  Lead: [
    { tipo: 'Ligação', texto: 'Pediu para ligar depois do almoço.', resultado: 'Não pôde falar' },
    { tipo: 'WhatsApp', texto: 'Mandei a apresentação da empresa.' },
  ],
  Contato: [
    { tipo: 'Ligação', texto: 'Contou que o contrato atual não cobre as folgas.', resultado: 'Quer uma visita' },
    { tipo: 'E-mail', texto: 'Recebi a planta e os horários da portaria.' },
  ],
  Visita: [
    {
      tipo: 'Visita',
      texto: 'Dois acessos, garagem sem câmera. Precisa de ronda à noite.',
      resultado: 'Posto levantado',
    },
    { tipo: 'Anotação', texto: 'A decisão passa pela assembleia do mês que vem.' },
  ],
  Proposta: [
    { tipo: 'Ligação', texto: 'Recebeu e vai comparar com outras duas.', resultado: 'Responde em uma semana' },
  ],
  Negociação: [
    { tipo: 'Reunião', texto: 'Pediu 5% de desconto e a farda incluída.', resultado: 'Levei ao Financeiro' },
  ],
}

const TOTAL = 60
const EM_ABERTO = 27
/**
 * With 33 closed, lead 0 is 420 days old and lead 32 is 100, while lead 33, the first open one, is
 * 81 and the last is 3.
 */
const FECHADOS = TOTAL - EM_ABERTO

const VENDEDORES = [QUEM_ENTRA.financeiro, QUEM_ENTRA.admin]

/** Do mais antigo, de há catorze meses, ao de ontem: em aberto só estão os dos últimos três. */
const idadeEmDias = (i: number) => (i < FECHADOS ? 90 + (FECHADOS - i) * 10 : (TOTAL - i) * 3)

/** Os deste mês mal começaram. */
function etapaFinal(i: number): EtapaDoFunil {
  // Must come before the next test, which these indexes also satisfy. Indexes 52 to 59 stop here,
  // 33 to 51 cycle through the open stages, and the rest alternate between won and lost.
  if (i >= TOTAL - 8) return i % 2 ? 'Lead' : 'Contato'
  if (i >= FECHADOS) return ETAPAS_ABERTAS[i % ETAPAS_ABERTAS.length]!
  return i % 2 ? 'Perdeu' : 'Ganhou'
}

/**
 * Both ranges start at 10, so hour and minute have two digits without padding.
 */
const noHorario = (dia: Dia, sorteio: Sorteio) =>
  paraISO(`${dia}T${sorteio.inteiro(10, 17)}:${sorteio.inteiro(10, 59)}`)

/**
 * Indexed by weekday with Sunday as 0: Sunday moves on to Monday and Saturday goes back to Friday.
 */
const emDiaDeTrabalho = (dia: Dia): Dia => somarDias(dia, [1, 0, 0, 0, 0, 0, -1][diaDaSemana(dia)]!)

/** A história do lead, pelas mesmas regras da tela: nenhum passo cai depois de ontem. */
function viver(novo: Oportunidade, fim: EtapaDoFunil, abertura: Dia, ontem: Dia, sorteio: Sorteio): Oportunidade {
  const por = novo.responsavel
  // The funnel position is used to cut the list of open stages, so the open stages must come first
  // in the funnel and in the same order. A closed lead starts from the full list.
  const caminho = estaAberto({ etapa: fim }) ? ETAPAS_ABERTAS.slice(0, ordemDaEtapa(fim) + 1) : ETAPAS_ABERTAS
  // A lost lead may give up midway, but not before its second stage.
  const passos = fim === 'Perdeu' ? caminho.slice(0, sorteio.inteiro(2, caminho.length)) : caminho
  let lead = novo
  let dia = abertura
  const avancar = () => {
    const proximo = emDiaDeTrabalho(somarDias(dia, sorteio.inteiro(3, 12)))
    // Once yesterday is reached the day stops advancing, so several late steps can share it.
    dia = proximo < ontem ? proximo : ontem
  }
  for (const etapa of passos) {
    // A lead already in this stage comes back unchanged, so the opening event is not repeated. The
    // assertion holds because moverLead returns null just for a loss without a reason, and these
    // stages are open.
    lead = moverLead(lead, etapa, noHorario(dia, sorteio), dia, { por })!.lead
    const feito = sorteio.um(O_QUE_ACONTECEU[etapa])
    avancar()
    // Counted before registering, so the first activity of lead-05 is lead-05-1.
    const quantas = lead.atividades?.length ?? 0
    lead = registrarAtividade(lead, { ...feito, por }, noHorario(dia, sorteio), () => `${lead.id}-${quantas + 1}`)
  }
  if (lead.etapa === fim) return lead
  // moverLead refuses a loss without a reason. For a won lead the reason is passed too, but the
  // stage change does not store it.
  const motivoPerda = sorteio.um(MOTIVOS_DE_PERDA)
  const motivoPerdaDetalhe = motivoPerda === 'Concorrente' ? sorteio.um(CONCORRENTES) : undefined
  avancar()
  return moverLead(lead, fim, noHorario(dia, sorteio), dia, { por, motivoPerda, motivoPerdaDetalhe })!.lead
}

/** Uma ligação ficou por registrar, e de um lead ninguém se lembrou: os outros têm dia marcado. */
const ACAO_ATRASADA = 47
/**
 * Both indexes must belong to open leads, here 33 to 59, because marcarAcao returns closed ones
 * before looking at the index.
 */
const SEM_ACAO = 36

function marcarAcao(lead: Oportunidade, i: number, hoje: Dia): Oportunidade {
  if (!estaAberto(lead)) return lead
  if (i === SEM_ACAO) return { ...lead, proximaAcao: null }
  // Lead 34 has remainder 2 and gets an action in 2 days; lead 33 gets one for today. Lead 47
  // would get 12 days, but is set to yesterday.
  const emDias = i === ACAO_ATRASADA ? -1 : [3, 0, 2, 5, 8, 1, 9, 12][i % 8]!
  const acao = acaoSugeridaDaEtapa(lead.etapa as EtapaAberta, hoje)
  // The date comes after the spread so that it replaces the one suggested for the stage.
  return { ...lead, proximaAcao: { ...acao, data: somarDias(hoje, emDias), ...(i % 3 === 0 && { hora: '14:30' }) } }
}

function leadDeExemplo(i: number, hoje: Dia, cliente: Cliente | undefined): Oportunidade {
  const id = `lead-${String(i + 1).padStart(2, '0')}`
  const sorteio = criarSorteio(id)
  const ramo = RAMOS[i % RAMOS.length]!
  const vendedor = VENDEDORES[i % 3 ? 0 : 1]!
  const abertura = emDiaDeTrabalho(somarDias(hoje, -idadeEmDias(i)))
  const abertoEm = noHorario(abertura, sorteio)
  const telefone = telefoneDeExemplo(sorteio)
  // The contact's first name follows the gender of the job title: "Síndica" and "Diretora" end in
  // a, the other two do not.
  const contato = familiaDeExemplo(sorteio, ramo.cargo.endsWith('a') ? 'F' : 'M').nome
  const postosEstimados = sorteio.inteiro(1, 4)
  const fim = etapaFinal(i)
  // The place shifts by one after every 20 leads. Since 20 is a multiple of the 4 business types,
  // lead 20 would otherwise repeat the name of lead 0; it takes the second place instead. Values
  // are in centavos: 2 posts at a draw of 100 give 2,000,000, or R$ 20,000.
  const novo: Oportunidade = {
    id,
    nome: cliente?.nome ?? `${ramo.nome} ${LUGARES[(i + Math.floor(i / LUGARES.length)) % LUGARES.length]}`,
    cnpj: cliente?.cnpj ?? cnpjDeExemplo(sorteio),
    segmento: ramo.segmento,
    cidade: sorteio.um(CIDADES),
    uf: 'RJ',
    origem: sorteio.um(ORIGENS),
    responsavel: vendedor.nome,
    responsavelUid: vendedor.uid,
    contato,
    telefone,
    contatos: [
      {
        id: 'principal',
        nome: contato,
        cargo: ramo.cargo,
        telefone,
        email: `contato.${id}@example.com`,
        principal: true,
      },
    ],
    servicos: [...ramo.servicos],
    postosEstimados,
    escalaDesejada: i % 3 ? '12x36' : '5x2',
    valorEstimadoCentavos: postosEstimados * sorteio.inteiro(90, 230) * 10_000,
    previsaoFechamento: somarDias(hoje, sorteio.inteiro(10, 100)),
    ...(i % 3 !== 1 && {
      fornecedorAtual: sorteio.um(CONCORRENTES),
      vencimentoContratoAtual: somarDias(hoje, sorteio.inteiro(-20, 240)),
      valorAtualContratoCentavos: postosEstimados * sorteio.inteiro(90, 230) * 10_000,
    }),
    etapa: 'Lead',
    eventos: [{ etapa: 'Lead', em: abertoEm, por: vendedor.nome }],
    abertoEm,
    atividades: [],
    ...(cliente && { clienteId: cliente.id }),
  }
  // The action is set last because moving through the stages writes its own suggestions into
  // proximaAcao.
  return marcarAcao(viver(novo, fim, abertura, somarDias(hoje, -1), sorteio), i, hoje)
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro'],
  gerar(hoje, acervo) {
    const clientes = acervo<Cliente>('clientes').filter(({ cnpj }) => cnpj)
    // Won leads have even indexes here, so i / 2 gives whole positions 0 to 9 in the client list.
    // If there are fewer clients, the lookup gives undefined and the lead gets a generated name
    // and CNPJ.
    return Array.from({ length: TOTAL }, (_, i) => {
      // Dos ganhos, os mais antigos já são clientes.
      const cliente = i < 20 && etapaFinal(i) === 'Ganhou' ? clientes[i / 2] : undefined
      return documento('oportunidades', leadDeExemplo(i, hoje, cliente))
    })
  },
}
