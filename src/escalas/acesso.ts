import type { MudancaDeDocumento, OutroRegistro, RegraDaColecao, TabelaDeAcesso } from '@nuvem/comum/acesso'
import { passaNosFiltros } from '@nuvem/comum/consulta'
import { recusarSe } from '@nuvem/comum/erros'
import { ehCriacao, mudou, naoApaga, naoMudou, soCresce, soMudou } from '@nuvem/comum/mudanca'
import { empresaNoMes, type FichaComEmpresas } from '@/cadastro/contrato/empresaDeOrigem'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer, temEscalaDeFreelancer } from '@/cadastro/vinculo'
import { ehDiaIso, type Mes, somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { horaAceita } from '@/data/offline/horaDoAparelho'
import { soDigitos } from '@/data/texto/basico'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { type Ator, atorPode, atorPodeMudar, escondeDoCliente, leituraDe, temPapel } from '@/sessao/permissoes/ator'
import { assinaOsCampos } from '@/sessao/permissoes/autoria'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { cuidaDosPostos } from '@/sessao/permissoes/direitos'
import { camposSoDe } from '@/sessao/permissoes/leitores'
import { limitesDaPessoa } from '@/sessao/permissoes/limites'
import { entraramEntretanto, recusaDoLugarPreenchido } from './agenda/cobrir/lugarPreenchido'
import { fimDoTurno, MS_POR_HORA } from './agenda/turno'
import { type PessoaNaRegua, reguaDaLei } from './conferir/reguaDaLei'
import { TRAVA_MENOR_DE_18 } from './conferir/travas'
import {
  type NaGravacao,
  porQueNaoAssume,
  porQueNaoCobre,
  porQueNaoRemaneja,
  porQueNaoVoltaAoDia,
} from './conferir/travasNoServidor'
import { validarLiberacao } from './conferir/validarLiberacao'
import { podeSerDiaria, porQueNaoSePaga } from './extras/extraDoTurno'
import { naoLancaDiariaDe, OUTRA_PESSOA_LANCA } from './extras/propriaDiaria'
import { errosDaLinhaDeValor } from './extras/valorDoExtra'
import { folgasDeclaradas } from './jornada/escala'
import { guardaDiasDeEmpregado } from './jornada/jornadaPorData'
import { diaEmQueFoiEncerrada, JA_ESTA_NO_POSTO, jaEstaNoPosto, lotacaoEmVigor } from './jornada/lotacao'
import { desdeQuandoNoutroPosto } from './jornada/lotacoesVividas'
import { faltaEscolherOTurno } from './jornada/turnosDe12Horas'
import { LEITORES_DA_LOTACAO, LEITORES_DO_POSTO } from './leitores'
import { mesesDesde, mesesReescritos } from './lotar/mesesReescritos'
import { soTrazPeriodosDe } from './lotar/registroExterno'
import { idsDosFechamentos } from './mesFechado/mesFechado'
import { contarMovimentos } from './postos/contarMovimentos'
import { TUDO_O_QUE_O_POSTO_LEMBRA } from './postos/lembrados'
import { guardaOPassadoDoRisco } from './postos/versoesDoRisco'
import type { Autoria, Lotacao, LoteDeEscala, Remanejo, Turno } from './tipos'

type Escreve = RegraDaColecao<Ator>['escreve']

const papeis =
  (...aceitos: string[]) =>
  (quem: Ator, mudanca: MudancaDeDocumento) =>
    temPapel(quem, ...aceitos) && atorPodeMudar(quem, mudanca)

const daOperacao = papeis('Admin', 'RH', 'Operacional')
const daEquipe = papeis('Admin', 'RH', 'Operacional', 'Financeiro')
const daFolha = papeis('Admin', 'RH', 'Financeiro')
const doDinheiro = papeis('Admin', 'Financeiro')
const soOServidor = () => false

const assinou = (quem: Ator, { depois }: MudancaDeDocumento, campo: string): boolean =>
  (depois?.[campo] as Partial<Autoria> | null | undefined)?.uid === quem.uid

/** O que no posto mexe em folha e em vales. */
const CAMPOS_DA_FOLHA = [
  'fechaNoFeriado',
  'refeitorioDoTomador',
  'valeMesmoComRefeitorio',
  'valeAcimaDaConvencao',
  'perfisDeBeneficio',
  'descontoDoDiaPeloContrato',
]

/** Quem cuida dos bens diz quais um posto espera, e nada mais dele. */
const escrevePrevistoDoPosto: Escreve = (quem, mudanca) =>
  cuidaDosPostos(quem) && soMudou(mudanca, ['previstoBens', 'atualizadoEm'])

/** Posto e lotação acabam e ficam: apagados, os meses de antes perderiam quem lá trabalhou. Os de exemplo saem de vez. */
const apagaExemplos = (quem: Ator): boolean => quem.isSuperAdmin

const escrevePosto: Escreve = (quem, mudanca, ...outros) =>
  mudanca.depois
    ? daFolha(quem, mudanca) ||
      (daOperacao(quem, mudanca) && naoMudou(mudanca, CAMPOS_DA_FOLHA)) ||
      escrevePrevistoDoPosto(quem, mudanca, ...outros)
    : apagaExemplos(quem)

const escreveRisco: Escreve = (quem, mudanca, outro) => {
  const { id, antes, depois } = mudanca
  // O primeiro risco de um posto antigo nasce de uma edição do posto.
  if (!daEquipe(quem, mudanca) && !(depois && daEquipe(quem, { ...mudanca, antes: antes ?? {} }))) return false
  // A folha de meses passados lê as versões antigas: elas só saem junto com o posto.
  const guarda = guardaOPassadoDoRisco(antes ?? {}, depois ?? {}) && (!depois || soCresce(mudanca, 'historico'))
  recusarSe(
    !guarda &&
      (!!depois || !!outro('postos', id)) &&
      'O adicional de risco conta nos meses que já passaram: só muda a partir de uma data, que não seja antes do início do atual.',
  )
  return true
}

const SO_DA_FOLHA = camposSoDe('folha', LEITORES_DA_LOTACAO)

const trazORegistroExterno: Escreve = (_, mudanca, outro) => {
  const { id, antes, depois } = mudanca
  if (!depois || !mudou(mudanca, 'registroExterno')) return true
  // Lotações gravadas juntas, cada uma dizendo que copiou da outra, inventariam presença do nada.
  const origens = new Set<unknown>()
  for (let de = depois.registroExternoDe; de && !origens.has(de); de = outro('escalas', de)?.registroExternoDe)
    origens.add(de)
  return !origens.has(id) && soTrazPeriodosDe(outro('escalas', depois.registroExternoDe), antes, depois)
}

/** Desfazer um lote não tem prazo; o que isso muda num mês pago aparece na prévia da folha. */
const desfazUmLote: Escreve = (_, { id, depois }, outro) => {
  const carimbo = (depois as Partial<Lotacao> | null)?.alteracaoDaEscala
  const lote = outro('escalas_lotes', carimbo?.loteId) as Partial<LoteDeEscala> | null
  return !!lote?.desfeitoEm && lote.desfeitoEm === carimbo?.em && !!lote.itens?.some(item => item.escalaId === id)
}

/** Algum destes meses já se pagou à pessoa. */
function temMesFechado(meses: readonly Mes[], funcionarioId: string | undefined, outro: OutroRegistro): boolean {
  const pessoa = (outro('funcionarios', funcionarioId) ?? {}) as FichaComEmpresas
  return meses
    .flatMap(mes => idsDosFechamentos([mes], [empresaNoMes(pessoa, mes)]))
    .map(id => outro('meses_fechados', id))
    .some(mes => mes && !mes.reabertaEm)
}

const dataAMudancaEmMesFechado: Escreve = (quem, mudanca, outro) => {
  const [antes, depois] = [mudanca.antes, mudanca.depois] as (Lotacao | null)[]
  if (!antes || !depois || naoMudou(mudanca, ['jornadasAnteriores', 'anteriores'])) return false
  if (mudou(mudanca, 'alteracaoDaEscala') && desfazUmLote(quem, mudanca, outro)) return false
  // Reaberta, a lotação traz o que a pessoa viveu em outra depois que ela acabou: esses dias nunca foram medidos por ela. E os de depois
  // do último dia saem do posto com ela, fosse ele qual fosse.
  const acabou =
    lotacaoEmVigor(antes) === lotacaoEmVigor(depois) ? '' : diaEmQueFoiEncerrada(antes) || diaEmQueFoiEncerrada(depois)
  const ontem = somarDias(acabou || hoje(), -1)
  const desde = desdeQuandoNoutroPosto(antes, depois)
  // A folha fechada antes do fim do mês não prende ninguém ao posto nos dias que faltam.
  const doPosto = desde === null || desde > ontem ? [] : mesesDesde(desde, ontem)
  return temMesFechado(
    [...mesesReescritos(antes, depois, acabou ? ontem : hoje()), ...doPosto],
    depois.funcionarioId,
    outro,
  )
}

const MES_PAGO = 'A mudança alcança um mês em que a folha da pessoa já se fechou: escolha uma data depois dele.'

/** Diz-se ao criar a lotação, e não depois: nos dias que passaram, muda o que a pessoa devia. */
function porQueNaoComeca(mudanca: MudancaDeDocumento, outro: OutroRegistro): string | null {
  const { noPostoDesde, funcionarioId, tipoJornada } = (mudanca.depois ?? {}) as Partial<Lotacao>
  if (!mudou(mudanca, 'noPostoDesde') || !mudanca.depois) return null
  if (!ehCriacao(mudanca) || !ehDiaIso(noPostoDesde) || ehFreelancer({ tipoJornada }))
    return 'O primeiro dia no posto só se diz ao registrar a lotação de um empregado.'
  // Amanhã, só quem hoje ainda fez o turno do posto que deixou.
  if (noPostoDesde > somarDias(hoje(), 1)) return 'O primeiro dia no posto é, no máximo, amanhã.'
  const ontem = somarDias(hoje(), -1)
  const pago = noPostoDesde <= ontem && temMesFechado(mesesDesde(noPostoDesde, ontem), funcionarioId, outro)
  return pago ? MES_PAGO : null
}

/** A escala zerada e a presença são da pessoa: não passam a outra junto com a lotação. */
const trocaDeDono = (mudanca: MudancaDeDocumento): boolean =>
  !!mudanca.antes?.funcionarioId && !!mudanca.depois && mudou(mudanca, 'funcionarioId')

const carimbaPorOutro = (quem: Ator, mudanca: MudancaDeDocumento): boolean =>
  !!mudanca.depois &&
  mudou(mudanca, 'alteracaoDaEscala') &&
  (mudanca.depois as Partial<Lotacao>).alteracaoDaEscala?.porUid !== quem.uid

/** A única trava da lotação que nenhuma liberação alcança; o que já estava gravado não impede outras mudanças. */
function porQueNaoPodeOMenor(mudanca: MudancaDeDocumento, outro: OutroRegistro): string | undefined {
  const lotacao = mudanca.depois as Partial<Lotacao> | null
  if (!lotacao?.postoId || !lotacaoEmVigor(lotacao)) return
  if (naoMudou(mudanca, ['funcionarioId', 'postoId', 'status', 'horaEntrada', 'horaSaida'])) return
  const pessoa = outro('funcionarios', lotacao.funcionarioId) as PessoaNaRegua | null
  const { bloqueiosDetalhados } = reguaDaLei({ jornada: lotacao, pessoa, hojeISO: hoje() })
  return bloqueiosDetalhados.find(({ id }) => id === TRAVA_MENOR_DE_18)?.texto
}

/** As outras travas de quem assume um posto, ou volta a um dia em que folgava. */
function porQueNaoFicaNoPosto(gravacao: NaGravacao, mudanca: MudancaDeDocumento): string | null {
  const [antes, depois] = [mudanca.antes, mudanca.depois] as unknown as (Lotacao | null)[]
  if (!depois || !lotacaoEmVigor(depois)) return null
  const jaEstava =
    !!antes && antes.postoId === depois.postoId && lotacaoEmVigor(antes) && !mudou(mudanca, 'funcionarioId')
  const assume = depois.postoId && !jaEstava
  // Dois a lotá-la ao mesmo tempo deixariam duas, e ela deveria o mesmo turno duas vezes.
  const daPessoa = () => gravacao.procurar<Lotacao>('escalas', [['funcionarioId', '==', depois.funcionarioId]])
  if (assume && jaEstaNoPosto({ ...depois, id: mudanca.id }, daPessoa())) return JA_ESTA_NO_POSTO
  const naoAssume = assume ? porQueNaoAssume(gravacao, depois) : null
  if (naoAssume || !antes || !mudou(mudanca, 'diasAjustados')) return naoAssume
  return porQueNaoVoltaAoDia(gravacao, antes, { ...depois, id: mudanca.id })
}

/** O desfazer de um lote devolve a lotação como era, ainda que com o dia inteiro. */
function faltaOTurno(quem: Ator, mudanca: MudancaDeDocumento, outro: OutroRegistro): string | null {
  const [antes, depois] = [mudanca.antes, mudanca.depois] as (Lotacao | null)[]
  const falta = depois && lotacaoEmVigor(depois) ? faltaEscolherOTurno(depois, antes ?? undefined) : null
  return falta && !desfazUmLote(quem, mudanca, outro) ? falta : null
}

/** Quem tem duas fichas, de empregado e de freelancer, continua a ser uma pessoa só. */
function fichaDeQuemGrava({ perfil }: Ator, funcionarioId: string, outro: OutroRegistro): string {
  const [minha, dele] = [perfil?.funcionarioId, funcionarioId].map(id => soDigitos(outro('funcionarios', id)?.cpf))
  return minha && minha === dele ? perfil!.funcionarioId! : funcionarioId
}

const ehDeDiarista = (lotacao: Lotacao | null | undefined): boolean =>
  !!lotacao && temEscalaDeFreelancer(lotacao.funcionarioId, [lotacao])

/** Empregado com uma escala de freelancer recebe uma diária por cada turno que aceite: a sua, outra pessoa a dá. */
const fazDeSiDiarista: Escreve = (quem, mudanca, outro) => {
  const [antes, depois] = [mudanca.antes, mudanca.depois] as (Lotacao | null)[]
  if (!depois || !ehDeDiarista(depois) || ehDeDiarista(antes)) return false
  const { funcionarioId } = depois
  return (
    naoLancaDiariaDe(quem, fichaDeQuemGrava(quem, funcionarioId, outro)) &&
    !ehFreelancer(outro('funcionarios', funcionarioId) as Funcionario | null)
  )
}

/** Só a escala de quem trabalha por diária se apaga; a do empregado conta o mês dele. */
function apagaLotacao(quem: Ator, { antes }: MudancaDeDocumento): boolean {
  const lotacao = (antes ?? {}) as Partial<Lotacao>
  const deDiaria = ehFreelancer({ tipoJornada: lotacao.tipoJornada }) && !guardaDiasDeEmpregado(lotacao)
  return deDiaria || apagaExemplos(quem)
}

/** Cada turno já publicado fica com as horas novas da escala: um texto sem fim ia para todos. */
const MAIOR_HORA = 20
const horaComprida = (mudanca: MudancaDeDocumento): boolean =>
  ['horaEntrada', 'horaSaida'].some(
    campo => mudou(mudanca, campo) && String(mudanca.depois?.[campo] ?? '').length > MAIOR_HORA,
  )

const escreveLotacao: Escreve = (quem, mudanca, outro, procurar = () => []) => {
  const pode =
    daEquipe(quem, mudanca) &&
    (naoApaga(mudanca) || apagaLotacao(quem, mudanca)) &&
    !trocaDeDono(mudanca) &&
    !carimbaPorOutro(quem, mudanca)
  if (!pode) return false
  recusarSe(fazDeSiDiarista(quem, mudanca, outro) && 'A sua própria escala de freelancer, outra pessoa grava.')
  recusarSe(horaComprida(mudanca) && 'Escreva as horas da escala como "07:00".')
  recusarSe(porQueNaoPodeOMenor(mudanca, outro))
  recusarSe(faltaOTurno(quem, mudanca, outro))
  recusarSe(porQueNaoFicaNoPosto({ quem, outro, procurar }, mudanca))
  recusarSe(dataAMudancaEmMesFechado(quem, mudanca, outro) && MES_PAGO)
  recusarSe(porQueNaoComeca(mudanca, outro))
  recusarSe(
    mudou(mudanca, 'diasFolga') &&
      folgasDeclaradas(mudanca.depois?.diasFolga).length === 7 &&
      'A escala não pode ter folga nos sete dias da semana.',
  )
  recusarSe(
    !trazORegistroExterno(quem, mudanca, outro) &&
      'Os dias de presença que o DP lançou não são os desta pessoa, ou mudaram entretanto: recarregue a página e repita.',
  )
  return true
}

const DO_DESFAZER = ['desfeitoEm', 'desfeitoPor', 'desfeitoPorUid', 'desfeitoResumo']

const escreveLote: Escreve = (quem, mudanca) => {
  const { antes, depois } = mudanca
  if (!depois || !daEquipe(quem, mudanca)) return false
  if (!antes) return depois.porUid === quem.uid && naoMudou(mudanca, DO_DESFAZER)
  const desfaz = !!depois.desfeitoEm && depois.desfeitoPorUid === quem.uid
  if (!desfaz || !soMudou(mudanca, [...DO_DESFAZER, 'atualizadoEm'])) return false
  recusarSe(!!antes.desfeitoEm && 'Este lote já foi desfeito.')
  return true
}

const CARIMBOS_DO_ALARME = ['semComparecimento', 'semFonteDePresenca']
const RESPOSTAS: readonly unknown[] = ['confirmado', 'recusado']

/** Por quanto tempo uma resposta dada sem sinal ainda se recebe. */
const ESPERA_DA_RESPOSTA_MS = 7 * 24 * MS_POR_HORA

/**
 * O que já passou não se responde: confirmado, viraria uma diária a pagar. A resposta dada a tempo, que ficou no telefone à espera de
 * sinal, ainda entra, salvo se entretanto se viu que a pessoa não apareceu.
 */
function respondeATempo(antes: Turno, respondidoEm: unknown): boolean {
  const [agora, fim] = [Date.now(), fimDoTurno(antes)]
  const { semComparecimento: alarme } = antes
  return (
    agora <= fim ||
    (+horaAceita(respondidoEm, agora) <= fim && agora - fim <= ESPERA_DA_RESPOSTA_MS && (!alarme || !!alarme.chegouEm))
  )
}

const respondeAoProprioTurno = (quem: Ator, mudanca: MudancaDeDocumento): boolean =>
  !!mudanca.antes?.funcionarioId &&
  mudanca.antes.funcionarioId === quem.perfil?.funcionarioId &&
  ['publicado', ...RESPOSTAS].includes(mudanca.antes.estado) &&
  RESPOSTAS.includes(mudanca.depois?.estado) &&
  soMudou(mudanca, ['estado', 'respondidoEm', 'atualizadoEm'])

/** A falta que a central lançou, só ela desfaz. */
function porQueNaoSeResponde({ antes, depois }: MudancaDeDocumento): string | null {
  const turno = antes as unknown as Turno
  if (turno.respondidoPelaCentral) return 'A operação já respondeu por você a este turno: fale com ela para o mudar.'
  return respondeATempo(turno, depois?.respondidoEm)
    ? null
    : 'Este turno já passou, e já não se responde: fale com a operação.'
}

const FAZEM_O_TURNO = ['origem', 'funcionarioId', 'postoId', 'data', 'horario']

/** As travas valem quando o turno avulso nasce ou muda de lugar; o de um remanejo é conferido com ele, e tem de ser dele. */
const respeitaAsTravas: Escreve = (quem, mudanca, outro, procurar = () => []) => {
  const turno = { ...mudanca.depois, id: mudanca.id } as Turno
  const remanejo = outro('escalas_remanejos', turno.remanejoId) as Remanejo | null
  const ehDele =
    remanejo?.funcionarioId === turno.funcionarioId &&
    remanejo?.paraPostoId === turno.postoId &&
    remanejo?.horario === turno.horario &&
    !!remanejo?.dias?.includes(turno.data)
  if (turno.remanejoId && mudou(mudanca, 'remanejoId')) return ehDele
  if (ehDele || turno.origem !== 'avulso' || naoMudou(mudanca, FAZEM_O_TURNO)) return true
  // Lançar a falta regrava o horário de um turno que já existia.
  if (turno.estado === 'recusado' && mudanca.antes?.origem === 'avulso') return true
  recusarSe(porQueNaoCobre({ quem, outro, procurar }, turno))
  return true
}

const O_QUE_VALE_A_DIARIA = ['funcionarioId', 'postoId', 'data', 'horario', 'funcao', 'presencaManual']

const lancaAPropriaDiaria: Escreve = (quem, mudanca, outro, procurar = () => []) => {
  const turno = mudanca.depois as Turno | null
  if (!turno || !podeSerDiaria(turno)) return false
  if (respondeAoProprioTurno(quem, mudanca) && !porQueNaoSeResponde(mudanca)) return false
  if (!naoLancaDiariaDe(quem, fichaDeQuemGrava(quem, turno.funcionarioId, outro))) return false
  const extra = outro('extras', mudanca.id)
  const outraPessoaLancou = !!extra && extra.status !== 'cancelado' && naoMudou(mudanca, O_QUE_VALE_A_DIARIA)
  const dela = {
    pessoa: outro('funcionarios', turno.funcionarioId) as Funcionario | null,
    escalas: procurar<Lotacao>('escalas', [['funcionarioId', '==', turno.funcionarioId]]),
  }
  return !outraPessoaLancou && !porQueNaoSePaga(turno, dela)
}

const lugarJaPreenchido: Escreve = (_, mudanca, _outro, procurar = () => []) => {
  const turno = { ...mudanca.depois, id: mudanca.id } as Turno
  if (!ehCriacao(mudanca) || !turno.vagaVistaEm) return false
  const doDia = procurar<Turno>('turnos', [
    ['postoId', '==', turno.postoId],
    ['data', '==', turno.data],
  ])
  return entraramEntretanto(turno, doDia).length > 0
}

const escreveTurno: Escreve = (quem, mudanca, outro, procurar) => {
  const { antes, depois } = mudanca
  if (!daOperacao(quem, mudanca)) {
    if (quem.role !== 'Colaborador' || !respondeAoProprioTurno(quem, mudanca)) return false
    recusarSe(porQueNaoSeResponde(mudanca))
    return true
  }
  if (!depois) return temPapel(quem, 'Admin', 'Operacional') || !!antes?.remanejoId
  if (!CARIMBOS_DO_ALARME.every(campo => (depois[campo] ?? null) === null || !mudou(mudanca, campo))) return false
  recusarSe(lancaAPropriaDiaria(quem, mudanca, outro, procurar) && OUTRA_PESSOA_LANCA)
  if (lugarJaPreenchido(quem, mudanca, outro, procurar)) throw recusaDoLugarPreenchido()
  return respeitaAsTravas(quem, mudanca, outro, procurar)
}

const escreveTroca: Escreve = (quem, mudanca) => {
  const { antes, depois } = mudanca
  if (!depois || !atorPode(quem, 'escalaTrocaLancar') || !atorPodeMudar(quem, mudanca)) return false
  if (antes) {
    const desfaz =
      depois.estado === 'desfeita' &&
      assinou(quem, mudanca, 'desfeitaPor') &&
      soMudou(mudanca, ['estado', 'desfeitaPor', 'atualizadoEm'])
    recusarSe(desfaz && antes.estado === 'desfeita' && 'Esta troca já foi desfeita.')
    return desfaz && antes.estado === 'aprovada'
  }
  return (
    depois.funcionarioId === depois.aFuncionarioId &&
    assinou(quem, mudanca, 'pedidaPor') &&
    assinou(quem, mudanca, 'decididaPor') &&
    !depois.desfeitaPor &&
    (!depois.liberadaPor || (atorPode(quem, 'escalaLiberarTrava') && assinou(quem, mudanca, 'liberadaPor')))
  )
}

const escreveRemanejo: Escreve = (quem, mudanca, outro, procurar = () => []) => {
  const { id, antes, depois } = mudanca
  if (!depois || !daOperacao(quem, mudanca)) return false
  const remanejo = { ...depois, id } as Remanejo
  if (!antes) {
    if (!assinou(quem, mudanca, 'lancadoPor') || mudou(mudanca, 'encerradoPor')) return false
    recusarSe(porQueNaoRemaneja({ quem, outro, procurar }, remanejo))
    return true
  }
  if (
    !assinou(quem, mudanca, 'encerradoPor') ||
    !soMudou(mudanca, ['estado', 'ateISO', 'encerradoPor', 'atualizadoEm'])
  )
    return false
  recusarSe(antes.estado !== 'valendo' && 'Este remanejo já foi desfeito ou encerrado.')
  // Quem não vê o posto de destino daria o remanejo por encerrado, e os plantões ficariam lá.
  const volta = remanejo.encerradoPor?.aPartirDe ?? ''
  recusarSe(
    procurar<Turno>('turnos', [['remanejoId', '==', id]]).some(({ data }) => data >= volta) &&
      'Ficariam no destino plantões que você não vê, ou que alguém acabou de publicar. Recarregue a página; se repetir, peça a quem vê todos os postos.',
  )
  return true
}

/** Quem só cuida de alguns postos ou clientes não solta a trava dos outros. */
const alcancaOAlvo: Escreve = (quem, { depois }, outro) => {
  const id = String(depois?.alvoId ?? '')
  const limites = limitesDaPessoa('postos', quem)
  if (!limites.length) return true
  if (depois?.escopo === 'posto') return passaNosFiltros(limites, { id, dados: outro('postos', id) ?? {} })
  return depois?.escopo === 'cliente' && passaNosFiltros(limites, { id: '', dados: { clienteId: id } })
}

const escreveLiberacao: Escreve = (quem, mudanca, outro) => {
  const { antes, depois } = mudanca
  if (!depois || !atorPode(quem, 'escalaLiberarTrava') || !atorPodeMudar(quem, mudanca)) return false
  const pode = antes
    ? depois.cancelada === true && soMudou(mudanca, ['cancelada', 'atualizadoEm'])
    : depois.porUid === quem.uid
  if (!pode || !alcancaOAlvo(quem, mudanca, outro)) return false
  recusarSe(
    antes ? !!antes.cancelada && 'Esta liberação já foi desligada.' : validarLiberacao(depois, agoraEmISO())[0]?.texto,
  )
  return true
}

const escreveValorDoExtra: Escreve = (quem, mudanca) => {
  if (!daFolha(quem, mudanca)) return false
  if (mudanca.depois) recusarSe(primeiroErro(errosDaLinhaDeValor(mudanca.depois)))
  return true
}

const enviaExtra: Escreve = (quem, mudanca) => {
  const { antes, depois } = mudanca
  const envia =
    !!antes &&
    depois?.status === 'enviado' &&
    doDinheiro(quem, mudanca) &&
    assinou(quem, mudanca, 'enviadoPor') &&
    soMudou(mudanca, ['status', 'valorCentavos', 'enviadoEm', 'enviadoPor', 'atualizadoEm'])
  if (!envia) return false
  recusarSe(antes.status !== 'a_pagar' && 'Um destes extras já não está "A pagar": alguém o mudou entretanto.')
  recusarSe(!(Number(antes.valorCentavos) > 0) && 'Um destes extras está sem valor.')
  recusarSe(mudou(mudanca, 'valorCentavos') && 'O valor de um destes extras mudou entretanto: confira-o na lista.')
  return true
}

const operam = (quem: Ator) => temPapel(quem, 'Admin', 'RH', 'Operacional')

export const config: RegrasDeConfig = {
  // O resumo das vagas diz de todos os postos: quem só vê alguns não escolhe para onde ele vai.
  escalas: {
    le: operam,
    escreve: (quem, mudanca) => daOperacao(quem, mudanca) && !limitesDaPessoa('postos', quem).length,
  },
}

export const acesso: TabelaDeAcesso<Ator> = {
  postos: {
    ...leituraDe('postos'),
    ocultos: escondeDoCliente(LEITORES_DO_POSTO),
    escreve: escrevePosto,
    // Um fecho com data de antes apagaria o que já se devia ao cliente e a quem lá trabalhou.
    soServidor: ['fechaEm', 'fechavaEm'],
    lembra: TUDO_O_QUE_O_POSTO_LEMBRA,
    indices: [['clienteId'], ['contratoId'], ['fechaEm']],
  },
  postos_risco: { ...leituraDe('postos_risco'), escreve: escreveRisco },
  postos_movimentos: {
    ...leituraDe('postos_movimentos'),
    escreve: soOServidor,
    historicoDe: { colecao: 'escalas', contar: contarMovimentos },
    indices: [['postoId', 'em'], ['postoId', 'desde'], ['funcionarioId', 'em'], ['em']],
  },
  escalas: {
    ...leituraDe('escalas'),
    ocultos: quem => (leColecaoInteira('escalas_zeradas', quem) ? [] : SO_DA_FOLHA),
    escreve: escreveLotacao,
    soServidor: ['escalaZerada'],
    // Sem posto, está-se na reserva técnica.
    lembra: { porDia: { postoId: '', postoNome: '' } },
    indices: [['funcionarioId'], ['postoId']],
  },
  escalas_lotes: {
    ...leituraDe('escalas_lotes'),
    // Um lote mistura gente de várias empresas e postos: quem não vê todos só lê os que fez.
    linhas: quem => (limitesDaPessoa('escalas', quem).length ? [['porUid', '==', quem.uid]] : []),
    escreve: escreveLote,
    assina: assinaOsCampos({ porNome: 'nome', desfeitoPor: 'nome' }),
    indices: [['em'], ['porUid', 'em']],
  },
  escalas_zeradas: {
    ...leituraDe('escalas_zeradas'),
    escreve: soOServidor,
    indices: [['funcionarioId'], ['fimBusca'], ['loteId']],
  },
  escalas_resumos: {
    ...leituraDe('escalas_resumos'),
    // O resumo que não é de um posto só é de todos: quem tem limites não o recebe.
    linhas: quem =>
      limitesDaPessoa('escalas_resumos', quem).map(([campo, operador, ids]) => [
        campo,
        operador,
        (ids as (string | null)[]).filter(Boolean),
      ]),
    escreve: soOServidor,
    indices: [['data']],
  },
  turnos: {
    ...leituraDe('turnos'),
    escreve: escreveTurno,
    assina: assinaOsCampos({ publicadoPor: 'nome', presencaManualPor: 'nomeEUid' }),
    soServidor: ['coberturaDoRelogio', 'veioAfinal', 'alarmeDesfeito', 'confirmadoTarde'],
    esvaziaPelaConta: [{ campo: 'cobre.funcionarioId', saem: ['cobre.nome'] }],
    indices: [
      ['data'],
      ['postoId', 'data'],
      ['funcionarioId', 'data'],
      ['origem', 'data'],
      ['remanejoId'],
      ['semFonteDePresenca.em'],
    ],
  },
  escalas_trocas: {
    ...leituraDe('escalas_trocas'),
    escreve: escreveTroca,
    assina: assinaOsCampos({ pedidaPor: 'autor', decididaPor: 'autor', liberadaPor: 'autor', desfeitaPor: 'autor' }),
    indices: [['aDia'], ['bDia'], ['aplicadaEm']],
  },
  escalas_remanejos: {
    ...leituraDe('escalas_remanejos'),
    escreve: escreveRemanejo,
    assina: assinaOsCampos({ lancadoPor: 'autor', encerradoPor: 'autor' }),
    indices: [['ateISO'], ['funcionarioId', 'ateISO']],
  },
  liberacoes_emergencia: {
    ...leituraDe('liberacoes_emergencia'),
    escreve: escreveLiberacao,
    assina: assinaOsCampos({ porNome: 'nome' }),
    indices: [['valeAte'], ['criadaEm']],
  },
  extras_tabela: {
    ...leituraDe('extras_tabela'),
    escreve: escreveValorDoExtra,
    assina: assinaOsCampos({ por: 'nome' }),
  },
  extras: {
    ...leituraDe('extras'),
    escreve: enviaExtra,
    assina: assinaOsCampos({ enviadoPor: 'autor' }),
    indices: [['data'], ['status', 'data'], ['funcionarioId', 'data'], ['postoId', 'data']],
  },
}
