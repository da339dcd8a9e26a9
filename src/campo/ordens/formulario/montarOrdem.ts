import { abertoNoDia } from '@/cadastro/organizacao/situacaoDoPosto'
import type { Cliente, Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { naData } from '@/data/passado/passado'
import { enderecoDoPostoEmLinha, enderecosDoContrato } from '@/escalas/cerca/enderecoDoPosto'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { doClienteNoContrato } from '@/faturamento/cobrar/doClienteNoContrato'
import type { Contrato } from '@/faturamento/tipos'
import { type ModeloDeOrdem, sugerirModelo } from '../../plano/modelosDeOrdem'
import { SERVICO_A_INFORMAR } from '../../plano/modelosProntos'
import { PAPEIS_DO_CONTATO, type PlanoOperacional, planoDoContrato } from '../../plano/planoOperacional'
import { equipeDoPosto } from '../equipeDoPosto'
import type { OrdemNova } from '../ordemDeServico'

export interface CadastrosDaOrdem {
  contratos: readonly Contrato[]
  postos: readonly Posto[]
  clientes: readonly Cliente[]
  lotacoes: readonly Lotacao[]
  pessoas: readonly Funcionario[]
  modelos: readonly ModeloDeOrdem[]
}

/** O que a pessoa escolheu; o resto sai do contrato e do posto. */
export interface EscolhasDaOrdem {
  contratoId?: string
  /** Vazio: sem posto. Ausente: o do contrato. */
  postoId?: string
  clienteId?: string
  modeloId?: string
}

const MEIA_HORA = 30 * 60_000
const UMA_HORA = 2 * MEIA_HORA

const postoDoContrato = ({ id, enderecos }: Contrato, abertos: readonly Posto[]): string => {
  const citado = (enderecos ?? []).find(({ postoId }) => abertos.some(posto => posto.id === postoId))?.postoId
  const dele = abertos.filter(posto => posto.contratoId === id)
  return citado ?? (dele.length === 1 ? dele[0]!.id : '')
}

function ondeSeFaz(
  contrato: Contrato | undefined,
  posto: Posto | undefined,
  postos: readonly Posto[],
  dia: Dia,
): string {
  const fechados = new Set(postos.flatMap(um => (abertoNoDia(um, dia) ? [] : [um.id])))
  const lugar = enderecosDoContrato(contrato, postos).find(({ postoId }) =>
    posto ? postoId === posto.id : !fechados.has(postoId),
  )
  return lugar?.endereco || enderecoDoPostoEmLinha(posto?.endereco) || posto?.nome || ''
}

/** O contrato vem como está guardado. */
export function quemRecebe(
  clienteId: string,
  contrato: Contrato | null | undefined,
  cliente: Cliente | null | undefined,
): OrdemNova['contato'] {
  const { planoOperacional } = doClienteNoContrato(contrato, clienteId) ?? {}
  const { contatos } = planoDoContrato({ planoOperacional })
  const contato = contatos.find(({ papel, nome }) => nome && papel !== 'emergencia')
  return contato
    ? { nome: contato.nome, cargo: contato.papel === 'outro' ? '' : PAPEIS_DO_CONTATO[contato.papel] }
    : { nome: cliente?.contatoNome ?? '', cargo: cliente?.contatoCargo ?? '' }
}

/** O plano do posto diz melhor do que o modelo; onde ele se cala, fala o modelo. */
function comoSeFaz(plano: PlanoOperacional, modelo: ModeloDeOrdem) {
  const nomes = (itens: readonly { nome: string }[]) => itens.map(({ nome }) => nome)
  const ou = (doPlano: string[], doModelo: readonly string[]) => (doPlano.length ? doPlano : [...doModelo])
  return {
    instrucoes: ou(
      plano.rotina.map(({ horario, atividade }) => [horario, atividade].filter(Boolean).join(' — ')),
      modelo.instrucoes,
    ),
    riscos: ou(plano.riscos, modelo.riscos),
    epis: ou(nomes(plano.epis), modelo.epis),
    materiais: ou(plano.materialAplica ? nomes(plano.material) : [], modelo.materiais),
    sla: { ...modelo.sla, respostaHoras: plano.sla.respostaHoras || modelo.sla.respostaHoras },
  }
}

/** Uma ordem nova já com o lugar, a equipe e o passo a passo. */
export function montarOrdem(escolhas: EscolhasDaOrdem, cadastros: CadastrosDaOrdem, agora: number): OrdemNova {
  const { contratos, postos, clientes, lotacoes, pessoas, modelos } = cadastros
  const guardado = contratos.find(({ id }) => id === escolhas.contratoId)
  // O que se disse passar a outro cliente no mês que vem ainda é do de agora.
  const dia = diaNoFuso(agora)
  const contrato = guardado && naData(guardado, dia)
  const abertos = postos.filter(posto => abertoNoDia(posto, dia))
  const postoId = escolhas.postoId ?? (contrato ? postoDoContrato(contrato, abertos) : '')
  const posto = postos.find(({ id }) => id === postoId)
  const clienteId = contrato?.clienteId || posto?.clienteId || escolhas.clienteId || ''
  const cliente = clientes.find(({ id }) => id === clienteId)
  const funcoes = (contrato?.funcoes ?? []).map(({ funcao }) => funcao)
  const palavras = [contrato?.descricao, ...funcoes, posto?.nome].filter(Boolean).join(' ')
  const doContrato = sugerirModelo(palavras, modelos)
  const modelo = modelos.find(({ id }) => id === escolhas.modeloId) ?? doContrato
  const plano = planoDoContrato(contrato ?? {})
  // A rotina do porteiro não ensina a podar: noutro serviço, o plano do posto não serve.
  const comoFazer = comoSeFaz(modelo === doContrato ? plano : planoDoContrato({}), modelo)
  const inicio = Math.ceil((agora + comoFazer.sla.respostaHoras * UMA_HORA) / MEIA_HORA) * MEIA_HORA
  const lugar = posto?.nome || cliente?.nome
  return {
    ...comoFazer,
    abertaEm: new Date(agora).toISOString(),
    dia,
    modeloId: modelo.id,
    clienteId,
    clienteNome: cliente?.nome ?? '',
    postoId: posto?.id ?? '',
    postoNome: posto?.nome ?? '',
    contratoId: contrato?.id ?? '',
    contratoNumero: contrato?.numero ?? '',
    empresaId: contrato?.empresaId ?? posto?.empresaId ?? '',
    local: ondeSeFaz(contrato, posto, postos, dia),
    contato: quemRecebe(clienteId, guardado, cliente),
    titulo: lugar ? `${modelo.nome} — ${lugar}` : modelo.nome,
    prioridade: 'normal',
    natureza: modelo.natureza,
    escopo: contrato?.descricao ? modelo.escopo.replace(SERVICO_A_INFORMAR, contrato.descricao) : modelo.escopo,
    garantias: modelo.garantias,
    funcoes,
    equipe: equipeDoPosto(postoId, lotacoes, pessoas, dia),
    campos: modelo.campos,
    respostas: {},
    checklist: modelo.checklist.map((item, i) => ({ ...item, id: `do-modelo-${i + 1}`, feito: false })),
    observacao: '',
    responsavelId: '',
    responsavelNome: '',
    exigeFotos: modelo.exigeFotos,
    exigeAceite: modelo.exigeAceite,
    recorrenciaDias: null,
    inicioPrevisto: new Date(inicio).toISOString(),
    fimPrevisto: new Date(inicio + modelo.sla.solucaoHoras * UMA_HORA).toISOString(),
    iniciadaEm: null,
    executadaEm: null,
    concluidaEm: null,
    esperaMs: 0,
    pausa: null,
    situacao: 'aberta',
    ativa: true,
    aceite: null,
    recusa: null,
    cancelamento: null,
    proximaOsId: null,
    evidencias: [],
    ciencia: [],
  }
}
