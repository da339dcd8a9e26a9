import type { MudancaDeDocumento, OutroRegistro, Procura, RegraDaColecao } from '@nuvem/comum/acesso'
import { type Filtro, iguais } from '@nuvem/comum/consulta'
import { recusarSe } from '@nuvem/comum/erros'
import { ehCriacao, mudou, naoApaga, naoMudou, soMudou, umaVezSo } from '@nuvem/comum/mudanca'
import { semUso } from '@nuvem/comum/semUso'
import { comoMapa, type DadosCrus, decodificar } from '@nuvem/comum/valores'
import { ehDesenho } from '@/assinaturas/pad/ehDesenho'
import { paraMs } from '@/data/calendario/fuso'
import { chegouTarde, horaAceita } from '@/data/offline/horaDoAparelho'
import { disseQuemE, quemFez } from '@/escalas/noPosto/quemFez'
import { type Ator, atorPode, atorPodeMudar, temPapel } from '@/sessao/permissoes/ator'
import { NA_RUA, OPERACAO, QUEM_TRABALHA } from '@/sessao/permissoes/conjuntos'
import { ehContaDoPosto } from '@/sessao/permissoes/perfil'
import { REEMBOLSO_JA_PEDIDO, reembolsoSegura } from './abastecer/abastecimento'
import { pendenciaDoKmAbastecido } from './abastecer/preencher'
import { normalizarManutencao, validarConclusaoDaManutencao } from './consertar/manutencao'
import { confirmaVistorias, cuidaDaFrota, registrouAVistoria } from './direitos'
import { aindaSeIndica, ehOutroCondutor, lerMulta } from './multas/multa'
import { lerCnhDoCondutor, pendenciasDaLiberacaoDaCnh } from './regras/cnh'
import { comAsVistorias, conferirEntrada } from './regras/entradaDaVistoria'
import { diaNoFusoDaFrota, estadoDoVeiculo } from './regras/frota'
import { CAMPOS_DA_DECISAO } from './regras/registroDaVistoria'
import { inteiroEntre, numero, soLetrasEDigitos, texto } from './regras/valores'
import { KM_MAXIMO, lerConfigDaFrota, lerVeiculo } from './regras/veiculo'
import { lerVistoria } from './regras/vistoria'

type Escreve = RegraDaColecao<Ator>['escreve']

/** As regras recebem os instantes crus, e os leitores os querem prontos. */
const pronto = (dados: DadosCrus | null): unknown => dados && decodificar(structuredClone(dados))

const ehAdmin = (quem: Ator): boolean => temPapel(quem, 'Admin')

// Veículos

const PESSOAS_DO_VEICULO = ['recebedoresUids', 'recebedores', 'responsaveisMensalUids', 'responsaveisMensal']

export const assinaLiberacaoDeKm = ({ uid, nome }: Ator, { liberacaoKm }: DadosCrus): DadosCrus =>
  liberacaoKm
    ? { liberacaoKm: { porUid: uid, porNome: nome, motivo: comoMapa(liberacaoKm).motivo, em: { $m: 'hora' } } }
    : {}

function liberaKm(quem: Ator, { depois }: MudancaDeDocumento): boolean {
  const { porUid, motivo } = comoMapa(depois?.liberacaoKm)
  const completa = porUid === quem.uid && typeof motivo === 'string' && motivo.trim() !== ''
  return atorPode(quem, 'frotaLiberarKm') && (!depois?.liberacaoKm || completa)
}

/** Sem ele, o conserto não se concluiria nem cancelaria, e quem o tem não o poderia devolver. */
function apagaVeiculo(quem: Ator, mudanca: MudancaDeDocumento, procurar?: Procura): boolean {
  if (!ehAdmin(quem) || !atorPodeMudar(quem, mudanca)) return false
  const estado = estadoDoVeiculo(lerVeiculo(pronto(mudanca.antes), mudanca.id))
  recusarSe(
    estado.estado === 'em-uso' && `Este carro está com ${estado.comNome || 'outra pessoa'}: espere a devolução.`,
  )
  return semUso(mudanca, procurar, [
    {
      colecao: 'frota_manutencoes',
      campo: 'veiculoId',
      filtros: [['status', 'in', ['aviso', 'aberta']]],
      frase: 'Este carro tem um conserto aberto: conclua-o ou cancele-o antes.',
    },
  ])
}

export const escreveVeiculo: Escreve = (quem, mudanca, _outro, procurar) => {
  const { depois } = mudanca
  if (!depois) return apagaVeiculo(quem, mudanca, procurar)
  if (mudou(mudanca, 'liberacaoKm') && !liberaKm(quem, mudanca)) return false
  if (soMudou(mudanca, ['liberacaoKm', 'atualizadoEm']) && mudou(mudanca, 'liberacaoKm')) return true
  const kmDoCadastro = ehCriacao(mudanca)
    ? inteiroEntre(depois.kmAtual ?? 0, 0, KM_MAXIMO) !== null
    : !mudou(mudanca, 'kmAtual')
  return (
    cuidaDaFrota(quem) &&
    atorPodeMudar(quem, mudanca) &&
    kmDoCadastro &&
    (ehAdmin(quem) || naoMudou(mudanca, PESSOAS_DO_VEICULO))
  )
}

// Vistorias

/** `modeloVistoria` só vem no registro inteiro: o resto é a decisão de quem confirma. */
export function assinaVistoria(quem: Ator, pedidos: DadosCrus): DadosCrus {
  const { uid, nome } = quem
  const agora = Date.now()
  if (pedidos.modeloVistoria !== undefined) {
    const motorista = quemFez(quem, pedidos.motoristaNome, pedidos.funcionarioId)
    return {
      motoristaUid: uid,
      motoristaNome: motorista.nome,
      ...motorista.ficha,
      participantes: [uid],
      em: horaAceita(pedidos.em, agora).toISOString(),
    }
  }
  return { aprovadorUid: uid, aprovadorNome: nome, aprovadaEm: horaAceita(pedidos.aprovadaEm, agora).toISOString() }
}

const SEM_O_CARRO = 'Este carro já não está no cadastro.'

/**
 * Julgada pelas vistorias do carro, e não pelo resumo dele, que chega um momento depois: dois telefones não levam o
 * mesmo carro. A que aconteceu longe do sinal entra sempre, e o servidor diz nela o que estava errado.
 */
function porQueNaoEntra(id: string, depois: DadosCrus, outro: OutroRegistro, procurar: Procura): string | undefined {
  const vistoria = lerVistoria(pronto(depois), id)
  const { veiculoId } = vistoria
  if (!veiculoId || chegouTarde(vistoria.em, Date.now())) return
  const guardado = outro('veiculos', veiculoId)
  const cnh = outro('frota_condutores', vistoria.motoristaUid)
  if (!guardado) return SEM_O_CARRO
  const veiculo = lerVeiculo(pronto(guardado), veiculoId)
  const doCarro: Filtro = ['veiculoId', '==', veiculoId]
  const desde = veiculo.ultimaVistoria?.em
  const recentes = procurar('vistorias', desde ? [doCarro, ['em', '>=', desde]] : [doCarro])
  const naOficina = procurar('frota_manutencoes', [doCarro, ['status', '==', 'aberta']])
  const antes = comAsVistorias(
    { ...veiculo, manutencao: { ...veiculo.manutencao, abertas: naOficina.length } },
    recentes.filter(outra => outra.id !== id).map(outra => lerVistoria(pronto(outra), String(outra.id))),
  )
  return conferirEntrada(vistoria, antes, cnh && lerCnhDoCondutor(cnh, vistoria.motoristaUid)).impedimentos[0]
}

const disseQuemDirigia = (quem: Ator, { motoristaNome, funcionarioId, em }: DadosCrus, procurar?: Procura): boolean =>
  disseQuemE(quem, { nome: motoristaNome, funcionarioId, em }, procurar)

function decide(quem: Ator, mudanca: MudancaDeDocumento, outro: OutroRegistro): boolean {
  const { id, antes, depois } = mudanca
  const veiculo = outro('veiculos', antes?.veiculoId)
  const config = outro('config', 'frota')
  const assinaturas = outro('frota_assinaturas', id)
  const pode =
    soMudou(mudanca, [...CAMPOS_DA_DECISAO, 'atualizadoEm']) &&
    !registrouAVistoria(quem, lerVistoria(pronto(antes), id)) &&
    (depois?.status === 'Reprovada' || (depois?.status === 'Aprovada' && !!assinaturas?.aprovador)) &&
    confirmaVistorias(quem, lerVeiculo(veiculo, ''), lerConfigDaFrota(config))
  recusarSe(pode && antes?.status !== 'Pendente' && 'Outra pessoa já decidiu esta vistoria.')
  return pode
}

export const escreveVistoria: Escreve = (quem, mudanca, outro, procurar = () => []) => {
  const { id, depois } = mudanca
  if (!depois) return false
  if (!ehCriacao(mudanca)) return decide(quem, mudanca, outro)
  const assinada = !!outro('frota_assinaturas', id)?.motorista
  const pode =
    temPapel(quem, ...NA_RUA) &&
    depois.modeloVistoria === 2 &&
    depois.status === 'Pendente' &&
    !depois.aprovadorUid &&
    !depois.assinadaPeloAprovador &&
    assinada &&
    disseQuemDirigia(quem, depois, procurar)
  recusarSe(pode && porQueNaoEntra(id, depois, outro, procurar))
  return pode
}

// Assinaturas

/** Cada um assina uma vez, e na mesma gravação em que registra ou decide. */
export const escreveAssinatura: Escreve = (quem, mudanca, outro) => {
  const { id, antes, depois } = mudanca
  const vistoria = outro('vistorias', id)
  const registro = vistoria ?? outro('abastecimentos', id)
  // Só some com o abastecimento que alguém apaga nesta mesma gravação.
  if (!depois) return !registro && !!outro('abastecimentos', id, 'antes')
  if (!registro) return false
  if (antes)
    return (
      soMudou(mudanca, ['aprovador', 'atualizadoEm']) &&
      umaVezSo(mudanca, ['aprovador']) &&
      ehDesenho(depois.aprovador) &&
      vistoria?.status === 'Aprovada' &&
      vistoria.aprovadorUid === quem.uid
    )
  return (
    (vistoria ? vistoria.motoristaUid : registro.criadoPorUid) === quem.uid &&
    ehDesenho(depois.motorista) &&
    !depois.aprovador &&
    depois.veiculoId === registro.veiculoId &&
    iguais(depois.participantes, registro.participantes)
  )
}

// Abastecimentos, oficina, condutores e multas

/** Só quem cuida da frota lança o que outra pessoa abasteceu. */
export function assinaAbastecimento(quem: Ator, { motoristaUid, motoristaNome, funcionarioId }: DadosCrus): DadosCrus {
  const { uid, nome } = quem
  const motorista = quemFez(quem, motoristaNome, funcionarioId)
  const deOutro = cuidaDaFrota(quem) && typeof motoristaUid === 'string' ? motoristaUid : ''
  return {
    criadoPorUid: uid,
    criadoPorNome: nome,
    participantes: [...new Set([uid, deOutro])].filter(Boolean),
    ...(!deOutro && { motoristaUid: uid, motoristaNome: motorista.nome }),
    ...motorista.ficha,
  }
}

/**
 * Com sinal, um algarismo a mais não entra: estragaria a ficha, os ciclos e os alertas do carro. O que se pagou longe dele
 * entra mesmo com o carro já apagado: vai aqui o pedido de reembolso.
 */
function porQueNaoSeAbastece({ veiculoId, km: dito, em: quando }: DadosCrus, guardado: DadosCrus | null): string {
  const km = numero(dito)
  const em = typeof quando === 'string' ? quando : ''
  if (chegouTarde(em, Date.now())) return veiculoId ? '' : SEM_O_CARRO
  if (!guardado) return SEM_O_CARRO
  return km === null ? '' : pendenciaDoKmAbastecido(km, em, lerVeiculo(pronto(guardado), ''))
}

function oReembolsoSegura({ despesaCampoId }: DadosCrus, outro: OutroRegistro): boolean {
  const pedido = outro('despesas_campo', despesaCampoId)
  const conta = outro('despesas', pedido?.despesaId)
  return reembolsoSegura(pedido?.situacao, !!pedido?.despesaId && (!conta || conta.status === 'Cancelada'))
}

/** Lançado errado, apaga-se e lança-se de novo; depois de pedido o reembolso, o valor já é do financeiro. */
const apagaAbastecimento: Escreve = (quem, mudanca, outro) => {
  const pode = ehAdmin(quem) && atorPodeMudar(quem, mudanca) && !outro('frota_assinaturas', mudanca.id)
  recusarSe(pode && oReembolsoSegura(mudanca.antes ?? {}, outro) && REEMBOLSO_JA_PEDIDO)
  return pode
}

export const escreveAbastecimento: Escreve = (quem, mudanca, outro, procurar) => {
  const { depois } = mudanca
  if (!depois) return apagaAbastecimento(quem, mudanca, outro)
  const veiculo = outro('veiculos', depois.veiculoId)
  const pode =
    ehCriacao(mudanca) &&
    temPapel(quem, ...NA_RUA) &&
    disseQuemDirigia(quem, depois, procurar) &&
    // Não se saberia a quem devolver o dinheiro.
    !(depois.pagamento === 'proprio' && ehContaDoPosto(quem.perfil))
  recusarSe(pode && porQueNaoSeAbastece(depois, veiculo))
  return pode
}

/** Uma baixa com a hora adiantada esconderia as avarias que o carro viesse a ter até lá. */
export function assinaManutencao(_quem: Ator, { status, concluidaEm }: DadosCrus): DadosCrus {
  if (status !== 'concluida') return {}
  const agora = Date.now()
  return { concluidaEm: new Date(Math.min(paraMs(concluidaEm) ?? agora, agora)).toISOString() }
}

/** O motorista avisa do defeito; dizer que o carro não pode rodar já o segura. */
const avisaDeDefeito = (quem: Ator, mudanca: MudancaDeDocumento): boolean =>
  ehCriacao(mudanca) &&
  temPapel(quem, ...QUEM_TRABALHA) &&
  mudanca.depois?.criadoPorUid === quem.uid &&
  mudanca.depois.origem === 'aviso' &&
  mudanca.depois.status === (mudanca.depois.podeRodar === true ? 'aviso' : 'aberta')

/** O carro que um colega já mandou para a oficina só sai dela com a baixa. */
const soCancelaUmAviso = ({ antes, depois }: MudancaDeDocumento): boolean =>
  depois?.status !== 'cancelada' || antes?.status === 'aviso'

const CORRIGE_SE_DEPOIS_DA_BAIXA = ['oficina', 'servico', 'custoCentavos', 'partes']

/**
 * A conta da oficina chega depois do carro, que entretanto até pode ter sido vendido. E o que se marcou consertado por engano
 * desmarca-se: marcar mais apagaria o que o carro sofreu desde a baixa.
 */
function corrigeABaixa(quem: Ator, mudanca: MudancaDeDocumento): boolean {
  const { servico, custoCentavos, partes } = normalizarManutencao(pronto(mudanca.depois), mudanca.id)
  const daBaixa = normalizarManutencao(pronto(mudanca.antes), mudanca.id).partes
  return (
    cuidaDaFrota(quem) &&
    atorPodeMudar(quem, mudanca) &&
    soMudou(mudanca, [...CORRIGE_SE_DEPOIS_DA_BAIXA, 'atualizadoEm']) &&
    partes.every(parte => daBaixa.includes(parte)) &&
    !validarConclusaoDaManutencao({ servico, custoCentavos, kmSaida: null }, null, { entradaEm: '' }).length
  )
}

export const escreveManutencao: Escreve = (quem, mudanca, outro) => {
  const status = mudanca.antes?.status
  if (!naoApaga(mudanca)) return false
  recusarSe(status === 'cancelada' && cuidaDaFrota(quem) && 'Este conserto já foi cancelado.')
  if (status === 'cancelada') return false
  if (status === 'concluida') return corrigeABaixa(quem, mudanca)
  return (
    soCancelaUmAviso(mudanca) &&
    !!outro('veiculos', mudanca.depois?.veiculoId) &&
    (avisaDeDefeito(quem, mudanca) ||
      (cuidaDaFrota(quem) && atorPodeMudar(quem, mudanca) && (ehCriacao(mudanca) || !mudou(mudanca, 'veiculoId'))))
  )
}

export const escreveCondutor: Escreve = (quem, mudanca) => {
  const { depois } = mudanca
  if (!depois || !temPapel(quem, ...OPERACAO) || !atorPode(quem, 'editar')) return false
  if (!mudou(mudanca, 'liberacao') || !depois.liberacao) return ehAdmin(quem) || !mudou(mudanca, 'liberacao')
  const { motivo, ate, porUid } = comoMapa(depois.liberacao)
  const hoje = diaNoFusoDaFrota(new Date())
  return ehAdmin(quem) && porUid === quem.uid && !pendenciasDaLiberacaoDaCnh(motivo, ate, hoje).length
}

/** Indicada ao órgão uma pessoa, o registro não passa a dizer outra. */
function trocaQuemSeIndicou(mudanca: MudancaDeDocumento): boolean {
  const { id, antes, depois } = mudanca
  if (!antes || !depois || !mudou(mudanca, 'condutor')) return false
  const [era, passa] = [lerMulta(pronto(antes), id), lerMulta(pronto(depois), id)]
  return ehOutroCondutor(era.condutor, passa.condutor) && (!!passa.indicadaEm || !aindaSeIndica(era))
}

/** A notificação chega duas vezes, a da autuação e a da penalidade, e a quem a recebe nem sempre é a mesma pessoa. */
function jaLancada({ id, antes, depois }: MudancaDeDocumento, procurar: Procura): boolean {
  const autoDe = (multa: DadosCrus | null) =>
    multa && multa.situacao !== 'cancelada' ? soLetrasEDigitos(texto(multa.auto, 40)) : ''
  const auto = autoDe(depois)
  if (!auto || (antes?.veiculoId === depois!.veiculoId && autoDe(antes) === auto)) return false
  return procurar<DadosCrus>('frota_multas', [['veiculoId', '==', depois!.veiculoId]]).some(
    outra => outra.id !== id && autoDe(outra) === auto,
  )
}

export const escreveMulta: Escreve = (quem, mudanca, _outro, procurar = () => []) => {
  const { antes, depois } = mudanca
  if (!atorPodeMudar(quem, mudanca) || !(naoApaga(mudanca) ? cuidaDaFrota(quem) : ehAdmin(quem))) return false
  recusarSe(
    jaLancada(mudanca, procurar) &&
      'Esta multa já está lançada, com o mesmo auto de infração: continue na que está na lista.',
  )
  // Com a pergunta ainda aberta, um colega pagou-a: como indicada, ou assumida, alguém a pagaria outra vez.
  recusarSe(
    antes?.situacao === 'paga' &&
      (depois?.situacao === 'indicada' || depois?.situacao === 'nao-indicar') &&
      'Esta multa já está paga: um colega marcou-a entretanto. Confira e repita.',
  )
  recusarSe(
    trocaQuemSeIndicou(mudanca) && 'Um colega escolheu entretanto outro condutor, ou já o indicou. Confira e repita.',
  )
  return true
}
