/*
 * Generates the fleet's share of the demonstration for a given day: drivers with their licences,
 * thirty vehicles, and about ninety days of pickups, returns and monthly inspections. The drivers
 * come first; then each car is registered, its steps are listed, and the steps are folded one by
 * one into a history that carries the vehicle, its inspections and its last known state. The cars
 * share one set of who drove on which day, so they are built in order. The histories become
 * documents at the end, with photos and signatures.
 */
import type { Ferias } from '@/afastamentos/tipos'
import type { Cliente, Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { instanteNoFuso } from '@/data/calendario/fuso'
import { fotoDeExemplo } from '@/data/demonstracao/foto'
import { type Acervo, type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA, type QuemEntra } from '@/data/demonstracao/quemEntra'
import { RUBRICA } from '@/data/demonstracao/rubrica'
import { criarSorteio, type Sorteio } from '@/data/demonstracao/sorteio'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { chaveDoDia } from '@/escalas/agenda/celulas'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import { feriasNoDia } from '@/escalas/conferir/ausencias'
import type { Posto } from '@/escalas/tipos'
import type { Contrato } from '@/faturamento/tipos'
import { formularioDoVeiculo, veiculoAGravar } from './cadastrar/formularioDoVeiculo'
import { caminhoDaFotoDaVistoria } from './fotos/caminhos'
import { lerCnhDoCondutor, travaDaCnh } from './regras/cnh'
import { comAsVistorias, conferirEntrada } from './regras/entradaDaVistoria'
import { estadoDepoisDe } from './regras/estadoConhecido'
import { diaNoFusoDaFrota, parearRetiradasEDevolucoes } from './regras/frota'
import { IDS_DAS_PARTES, PARTES_DO_VEICULO } from './regras/partesDoVeiculo'
import { aprovacaoDaVistoria, assinaturaDoRegistro, montarVistoria } from './regras/registroDaVistoria'
import { lerConfigDaFrota, lerVeiculo, modeloDaVistoria } from './regras/veiculo'
import { completarVistoria, finalidadeVazia, lerVistoria, vistoriaDoModelo } from './regras/vistoria'
import type {
  CnhDoCondutor,
  EstadoConhecidoDoVeiculo,
  FinalidadeDoUso,
  PessoaDaFrota,
  TipoDeVeiculo,
  TipoDeVistoria,
  Veiculo,
  Vistoria,
} from './tipos'

/**
 * The length of the history, and also how long ago the cars were registered and had their last oil
 * change.
 */
const DIAS = 90
const CONFIG = lerConfigDaFrota(null)
/** Em minutos da véspera: o que se registrou depois ainda espera resposta. */
const ULTIMA_RESPOSTA = 21 * 60 + 10

/**
 * Adds the minutes to midnight in the given day's time zone and writes the result in UTC. As
 * `toISOString` gives these years one fixed format, two results can be compared as text, which
 * `decidir` relies on.
 */
const naHora = (dia: Dia, minutos: number): string => {
  const [ano, mes, doMes] = dia.split('-').map(Number) as [number, number, number]
  return new Date(+instanteNoFuso(ano, mes, doMes, 0, 0) + minutos * 60_000).toISOString()
}

// Quem dirige

interface Condutor extends PessoaDaFrota {
  /**
   * Null for whoever comes after the end of `CARTEIRAS`.
   */
  cnh: CnhDoCondutor | null
  ferias: readonly Ferias[]
}

/** A validade, em dias a contar de hoje. */
const CARTEIRAS: readonly [categorias: string, validade: number][] = [
  ['AB', 900],
  ['B', 400],
  ['AB', 12],
  ['D', 1500],
  ['B', -10],
  ['B', -45],
  ['AD', 250],
  ['B', -60],
]

/** Quem entra e a supervisão. Uma das pessoas não tem CNH aqui, uma está vencida e outra, liberada por uns dias. */
function condutores(hoje: Dia, acervo: Acervo): Condutor[] {
  const funcionarios = acervo<Funcionario>('funcionarios')
  const fichas = mapaPorId(funcionarios)
  const feriasDe = porPessoa(acervo<Ferias>('ferias'))
  // The order matters: `passos` takes the first person as the colaborador and the second as the
  // supervisor, and the position also picks the licence from `CARTEIRAS`.
  const comLogin = [QUEM_ENTRA.colaborador, QUEM_ENTRA.supervisor, QUEM_ENTRA.operacoes].map(
    ({ uid, nome, funcionarioId = '' }: QuemEntra) => ({
      uid,
      nome: fichas.get(funcionarioId)?.nome ?? nome,
      ferias: feriasDe.get(funcionarioId) ?? [],
    }),
  )
  // Eight licences less three logins plus one gives up to six people here, nine in all: the ninth
  // finds no licence in the list. The supervisor is left out because the logins already include
  // them.
  const daSupervisao = funcionarios
    .filter(({ setor, status }) => setor === 'OPERAÇÕES' && status === 'Ativo')
    .filter(({ id }) => id !== QUEM_ENTRA.supervisor.funcionarioId)
    .slice(0, CARTEIRAS.length - comLogin.length + 1)
    .map(({ id, nome }) => ({ uid: `conta-${id}`, nome, ferias: feriasDe.get(id) ?? [] }))
  const { uid: porUid, nome: porNome } = QUEM_ENTRA.admin
  return [...comLogin, ...daSupervisao].map((pessoa, i) => {
    const carteira = CARTEIRAS[i]
    if (!carteira) return { ...pessoa, cnh: null }
    const em = naHora(somarDias(hoje, -1), 8 * 60)
    // Written yesterday at 08:00 and good until two days from now. It goes to the last licence in
    // the list, expired for 60 days, so it takes at least eight people for anyone to have it.
    const liberacao = {
      porUid,
      porNome,
      motivo: 'Renovada no Detran, documento a caminho.',
      ate: somarDias(hoje, 2),
      em,
    }
    const dados = {
      nome: pessoa.nome,
      numero: criarSorteio(`cnh-${pessoa.uid}`).digitos(11),
      categorias: carteira[0],
      validade: somarDias(hoje, carteira[1]),
      liberacao: i === CARTEIRAS.length - 1 ? liberacao : null,
      atualizadoPorUid: porUid,
      atualizadoPorNome: porNome,
      atualizadoEm: em,
    }
    return { ...pessoa, cnh: lerCnhDoCondutor(dados, pessoa.uid) }
  })
}

/**
 * Holidays rule a person out before the licence is looked at. A released licence counts only from
 * the day its release was written: with today on the 31st, that is the 30th, and a trip on the
 * 29th is refused.
 */
function podeDirigir({ cnh, ferias }: Condutor, veiculo: Veiculo, dia: Dia): boolean {
  if (feriasNoDia(ferias, dia)) return false
  const { nivel, liberada } = travaDaCnh(cnh, veiculo.tipo, veiculo.categoriaCnh, dia)
  return nivel !== 'trava' && (!liberada || dia >= diaNoFusoDaFrota(cnh?.liberacao?.em))
}

// Os carros

type Ficha = [modelo: string, cor: string, tipo: TipoDeVeiculo, combustivel: string, tanque: number]
/**
 * Dealt out in turn by the car's index: car 6 gets the first again, and car 8 the third. Car 7 is
 * the van instead.
 */
const FICHAS: readonly Ficha[] = [
  ['Vereda 1.0', 'Branco', 'carro', 'flex', 48],
  ['Vereda 1.0', 'Prata', 'carro', 'flex', 48],
  ['Serrana cabine simples', 'Branco', 'utilitario', 'flex', 55],
  ['Ipê Sedan', 'Preto', 'carro', 'flex', 50],
  ['Trilha 160', 'Vermelho', 'moto', 'gasolina', 12],
  ['Vereda 1.0', 'Cinza', 'carro', 'flex', 48],
]
const VAN: Ficha = ['Caravana 15 lugares', 'Branco', 'van', 'diesel', 75]
/**
 * The last two, 28 and 29, are the inactive ones.
 */
const QUANTOS = 30
/**
 * Without I, O, Q, W and Y.
 */
const LETRAS = 'ABCDEFGHJKLMNPRSTUVXZ'

/**
 * Three letters, a digit, a letter and two digits, as in ABC1D23. Each call to `letra` draws anew.
 */
function placaDe(sorteio: Sorteio): string {
  const letra = () => sorteio.um([...LETRAS])
  return `${letra()}${letra()}${letra()}${sorteio.digitos(1)}${letra()}${sorteio.digitos(2)}`
}

/**
 * `cadastrar` itself reads the postos and the company; the whole object goes on to
 * `veiculoAGravar`.
 */
interface Lugares {
  postos: readonly Posto[]
  clientes: readonly Cliente[]
  contratos: readonly Contrato[]
  empresaId: string
}

/** Entre eles, dois fora de uso, cinco que moram num posto, um com responsáveis seus e papéis vencidos e por vencer. */
function cadastrar(i: number, hoje: Dia, lugares: Lugares): Veiculo {
  const sorteio = criarSorteio(`veiculo-${i}`)
  const [modelo, cor, tipo, combustivel, tanque] = i === 7 ? VAN : FICHAS[i % FICHAS.length]!
  // The starting odometer, in whole thousands from 12,000 up. The lowest value still leaves the
  // 11,000 km taken off for car 1's oil change above zero.
  const kmInicial = 12_000 + sorteio.inteiro(0, 70) * 1_000
  // Days from today: -12 expired twelve days ago, 9 expires in nine days.
  const vence = (dias: number) => ({ vence: somarDias(hoje, dias), obs: '' })
  // Filled in as the registration form is, with numbers as text, because `veiculoAGravar` turns it
  // into the record. Cars 3, 9, 15, 21 and 27 take the posto at their own index, and none if the
  // list is shorter than that.
  const form = {
    ...formularioDoVeiculo(null),
    placa: placaDe(sorteio),
    modelo,
    marca: 'Guará',
    cor,
    tipo,
    combustivel,
    ano: `${Number(hoje.slice(0, 4)) - sorteio.inteiro(1, 7)}`,
    tanqueLitros: `${tanque}`,
    empresaId: lugares.empresaId,
    postoId: i % 6 === 3 ? (lugares.postos[i]?.id ?? '') : '',
    situacao: i >= QUANTOS - 2 ? ('inativo' as const) : ('ativo' as const),
    documentos: {
      licenciamento: vence(i === 10 ? -12 : i === 4 ? 9 : 60 + i * 8),
      ipva: vence(i === 6 ? 20 : 120 + i * 5),
      seguro: vence(i === 9 ? -3 : 200 + i),
    },
    seguradora: 'Seguradora Farol',
  }
  // Every 10,000 km: car 1 starts the history 1,000 km overdue, car 5 has 4,000 km left to run
  // down during it, and the others have 9,500.
  form.programados.oleo = {
    cadaKm: '10000',
    cadaMeses: '12',
    // Um já passou da troca, e outro está perto dela.
    ultimoKm: `${kmInicial - (i === 1 ? 11_000 : i === 5 ? 6_000 : 500)}`,
    ultimoEm: somarDias(hoje, -DIAS),
  }
  // City first, then highway.
  const consumo = tipo === 'moto' ? ['30', '36'] : ['10', '13']
  form.consumo.gasolina = { cidade: consumo[0]!, estrada: consumo[1]! }
  if (i === 0) form.recebedores = [{ uid: QUEM_ENTRA.supervisor.uid, nome: QUEM_ENTRA.supervisor.nome }]
  const registro = veiculoAGravar(form, null, lugares, { nome: QUEM_ENTRA.admin.nome, escolhePessoas: true })
  const criadoEm = naHora(somarDias(hoje, -DIAS), 8 * 60)
  // The odometer set here is where `passos` starts counting. Ids count from one while the code
  // counts from zero: index 0 is `veiculo-01`, and index 24 is `veiculo-25`.
  return lerVeiculo({ ...registro, kmAtual: kmInicial, criadoEm }, `veiculo-${String(i + 1).padStart(2, '0')}`)
}

// A história de cada um

interface Contexto {
  hoje: Dia
  ambiente: string
  pessoas: readonly Condutor[]
  /** Quem saiu em cada dia, com qualquer dos carros. */
  comCarro: Set<string>
  /**
   * One for each car's history, unlike `comCarro`, which the cars share.
   */
  sorteio: Sorteio
}

/**
 * `km` is the odometer reading at that moment, and the purpose comes only with a pickup.
 */
interface Passo {
  tipo: TipoDeVistoria
  em: string
  quem: Condutor
  km: number
  finalidade?: FinalidadeDoUso
}

/** As trocas de mãos, de poucos em poucos dias, e uma vistoria mensal por mês. */
function* passos(veiculo: Veiculo, i: number, { hoje, pessoas, comCarro, sorteio }: Contexto): Generator<Passo> {
  // Counted here because the generator sees the vehicle only as it was registered; the readings
  // reach the history through the steps.
  let km = veiculo.kmAtual
  // Cada carro tem o seu dia da mensal.
  const mesDe = (atras: number) => Math.floor((atras + i * 2) / 30)
  // Blocks of thirty days, falling as the history nears today. For car 0, day 90 is block 3 and
  // day 89 is block 2, so the first completed trip from day 89 on brings a monthly inspection. Car
  // 5 is shifted by ten days and crosses at day 79.
  let mes = mesDe(DIAS)
  // An inactive car makes its last trip at least 40 days ago; an active one may go out until
  // yesterday.
  const parou = veiculo.situacao === 'inativo' ? 40 : 1
  const [colaborador, ...daSupervisao] = pessoas
  const supervisor = daSupervisao[0]!
  let esqueceu = false
  const serve = (condutor: Condutor, dia: Dia) => podeDirigir(condutor, veiculo, dia)
  // `atras` is how many days before today, so it falls as time moves forward.
  for (let atras = DIAS - sorteio.inteiro(0, 4); atras >= parou; atras -= sorteio.inteiro(3, 10)) {
    const dia = somarDias(hoje, -atras)
    // Um esquece de registrar a volta, e o próximo retira o carro assim mesmo.
    const esquece = i === 8 && atras < 42 && !esqueceu && serve(colaborador!, dia)
    // Whoever already has a car that day, whichever it is, stays out of the draw; this is what
    // keeps one person from driving two at once. The colaborador isn't in this list and drives
    // only in the cases picked out by index.
    const livres = daSupervisao.filter(pessoa => serve(pessoa, dia) && !comCarro.has(chaveDoDia(pessoa.uid, dia)))
    const quem = esquece ? colaborador : sorteio.um(livres)
    // With nobody free the car stays put that day, and the odometer doesn't move.
    if (!quem) continue
    comCarro.add(chaveDoDia(quem.uid, dia))
    const finalidade = { ...finalidadeVazia('setor'), texto: sorteio.um(['Manutenção', 'Compras', 'Supervisão']) }
    // Pickups fall between 6 and 10, returns between 16 and 19 and the monthly inspection at 20,
    // so the steps of a day are already in order of time.
    yield { tipo: 'Retirada', em: naHora(dia, sorteio.inteiro(6 * 60, 10 * 60)), quem, km, finalidade }
    km += sorteio.inteiro(25, 260)
    // The kilometres were driven all the same: the next pickup opens with the higher reading and
    // no return before it. The flag keeps this to a single time.
    if (esquece) {
      esqueceu = true
      continue
    }
    yield { tipo: 'Devolução', em: naHora(dia, sorteio.inteiro(16 * 60, 19 * 60)), quem, km }
    // Checked only after a return. If the day of the crossing had no trip, or a forgotten return,
    // `mes` stays as it was and the next completed trip brings the inspection.
    if (mesDe(atras) < mes) {
      mes = mesDe(atras)
      yield {
        tipo: 'Mensal',
        em: naHora(dia, 20 * 60),
        quem: feriasNoDia(supervisor.ferias, dia) ? quem : supervisor,
        km,
      }
    }
    // Now and then the car moves 3 to 20 km between trips with nothing recorded, so the next
    // pickup doesn't match the last reading.
    km += sorteio.chance(0.05) ? sorteio.inteiro(3, 20) : 0
  }
  // Cars 0, 6, 12, 18 and 24 go on and end the history still out.
  if (i % 6 || veiculo.situacao === 'inativo') return
  // O primeiro carro está com quem entra como colaborador; o último, com quem só o levou por ter sido liberado.
  const emDia = pessoas.filter(pessoa => !pessoa.cnh?.liberacao && serve(pessoa, hoje))
  // Cars 0 to 18 take positions 0 to 3 of those without a release, and car 24 the one who has it,
  // so the five can't share a driver.
  const quem = i === 24 ? pessoas.find(({ cnh }) => cnh?.liberacao) : emDia[i / 6]
  if (!quem) return
  const finalidade = { ...finalidadeVazia('setor'), texto: 'Plantão da noite' }
  // Yesterday at 21:00 plus the index in minutes. Against the 21:10 limit in `decidir`, cars 0 and
  // 6 (21:00 and 21:06) have an answer, and 12, 18 and 24 (21:12 to 21:24) still wait.
  yield { tipo: 'Retirada', em: naHora(somarDias(hoje, -1), 21 * 60 + i), quem, km, finalidade }
}

/**
 * What the fold carries from step to step. `estado` is null until a first inspection that wasn't
 * refused.
 */
interface Historia {
  veiculo: Veiculo
  vistorias: Vistoria[]
  estado: Omit<EstadoConhecidoDoVeiculo, 'id'> | null
}

/** Uma avaria nova de vez em quando, com a foto dela. */
function avariar(form: ReturnType<typeof completarVistoria>, id: string, quem: Condutor, contexto: Contexto) {
  const { sorteio, ambiente } = contexto
  if (!sorteio.chance(0.04)) return form
  // Draws only from the parts the form has as ok, so damage already in it isn't overwritten.
  const parteId = sorteio.um(IDS_DAS_PARTES.filter(parte => form.partes[parte]?.situacao === 'ok'))
  // Only the path is set here; `documentosDoCarro` makes the image from it.
  const fotos = [caminhoDaFotoDaVistoria(ambiente, quem.uid, id, parteId)]
  const avarias = [sorteio.um(PARTES_DO_VEICULO[parteId].avarias)]
  return {
    ...form,
    partes: { ...form.partes, [parteId]: { situacao: 'avaria' as const, avarias, observacao: '', fotos } },
  }
}

/** O que espera resposta é da noite passada; o resto já foi confirmado, e uma devolução ou outra, recusada. */
function decidir(passo: Passo, { hoje, sorteio }: Contexto): object {
  if (passo.em >= naHora(somarDias(hoje, -1), ULTIMA_RESPOSTA)) return {}
  // Operations answers for the others and the supervisor answers for operations, so nobody decides
  // on their own inspection.
  const { uid, nome } = passo.quem.uid === QUEM_ENTRA.operacoes.uid ? QUEM_ENTRA.supervisor : QUEM_ENTRA.operacoes
  // Only returns can be refused, about 3 in 100; the other types don't even use up a draw.
  const aprovada = passo.tipo !== 'Devolução' || !sorteio.chance(0.03)
  const agoraISO = new Date(Date.parse(passo.em) + sorteio.inteiro(5, 90) * 60_000).toISOString()
  const motivo = 'O tanque voltou vazio, e o combinado era devolver cheio.'
  return aprovacaoDaVistoria({ aprovada, uid, nome, agoraISO, geo: null, assinatura: RUBRICA, motivo })
}

/**
 * One step of the fold: fills in the inspection, decides on it and returns a new history without
 * changing the one received. `veiculo` and `estado` are as they stood before this step until the
 * return.
 */
function vistoriar(historia: Historia, passo: Passo, n: number, contexto: Contexto): Historia {
  const { veiculo, vistorias, estado } = historia
  const { tipo, em, quem, km, finalidade = null } = passo
  const { hoje, ambiente, sorteio } = contexto
  const id = `${veiculo.id}-v${String(n).padStart(3, '0')}`
  const modelo = modeloDaVistoria(tipo, veiculo, CONFIG)
  const preenchida = completarVistoria(
    vistoriaDoModelo(modelo, veiculo, tipo),
    estado?.anterior ?? null,
    'Base central',
  )
  // Only the last seven days have a photo of the dashboard; older inspections keep null.
  const recente = diaNoFusoDaFrota(em) >= somarDias(hoje, -7)
  const form = avariar(
    {
      ...preenchida,
      km,
      combustivelPct: sorteio.um([25, 50, 75, 100]),
      finalidade,
      fotoPainel: recente ? caminhoDaFotoDaVistoria(ambiente, quem.uid, id, 'painel') : null,
      fotoPainelOrigem: 'camera',
    },
    id,
    quem,
    contexto,
  )
  const autor = { uid: quem.uid, nome: quem.nome }
  const registro = montarVistoria(form, autor, { agoraISO: em, geo: null, assinatura: RUBRICA })
  // Read before the decision is added, so the check sees the entry as it was sent, against the
  // vehicle still with its earlier odometer.
  const nasceu = lerVistoria(registro, id)
  const vistoria = {
    ...lerVistoria({ ...registro, ...decidir(passo, contexto) }, id),
    comparadaCom: estado?.anterior ?? null,
    kmAntes: veiculo.kmAtual,
    paraConferir: conferirEntrada(nasceu, veiculo, quem.cnh).paraVer,
  }
  // A refused inspection joins the list but leaves `estado` alone, so the next one is compared
  // with the last that wasn't refused.
  return {
    veiculo: comAsVistorias(veiculo, [vistoria]),
    vistorias: [...vistorias, vistoria],
    estado: vistoria.status === 'Reprovada' ? estado : estadoDepoisDe(vistoria, estado),
  }
}

/** Como o servidor as deixa: aos pares, e cada metade lida pelos dois motoristas. */
function aosPares(vistorias: readonly Vistoria[]): Vistoria[] {
  const { mudancas } = parearRetiradasEDevolucoes(vistorias)
  const comPar = vistorias.map(vistoria => ({ ...vistoria, ...mudancas[vistoria.id] }))
  const porId = mapaPorId(comPar)
  return comPar.map(vistoria => {
    // Each half of a pair holds the other's id. Without a pair, as in a monthly inspection, the
    // driver is the only participant; when the same person took and returned the car, the set
    // leaves them once.
    const outra = porId.get(vistoria.retiradaId ?? vistoria.devolucaoId ?? '')
    return {
      ...vistoria,
      participantes: [...new Set([vistoria.motoristaUid, outra?.motoristaUid ?? ''])].filter(Boolean),
    }
  })
}

/** O registro guardado, e não o que o leitor faz dele. */
function guardada({ limpezaInterna, limpezaExterna, modelo2: _, itensAntigos: __, ...vistoria }: Vistoria) {
  // Puts the two cleaning fields back under `limpeza` and leaves out `modelo2` and `itensAntigos`,
  // writing the model number in their place.
  return { ...vistoria, modeloVistoria: 2, limpeza: { interna: limpezaInterna, externa: limpezaExterna } }
}

function documentosDoCarro({ veiculo, vistorias, estado }: Historia): DocumentoDeExemplo[] {
  // The papers sit in a group of their own in the vehicle read, but go to the top level of the
  // stored document.
  const { documentacao, ...campos } = veiculo
  return [
    documento('veiculos', {
      ...campos,
      ...documentacao,
      nome: [veiculo.placa, veiculo.modelo].join(' · '),
    }),
    ...(estado ? [documento('frota_estados', { id: veiculo.id, veiculoId: veiculo.id, ...estado })] : []),
    ...aosPares(vistorias).flatMap(vistoria => {
      const fotos = [vistoria.fotoPainel, ...Object.values(vistoria.partes).flatMap(parte => parte.fotos)]
      // An inspection without a dashboard photo has null there, and no file is made for it.
      const arquivo = fotos.flatMap(caminho => (caminho ? { caminho, bytes: fotoDeExemplo(caminho) } : []))
      // Kept in a document apart, under the same id as the inspection. The approver's signature
      // goes in only if the inspection says they signed.
      const assinaturas = {
        id: vistoria.id,
        ...assinaturaDoRegistro(vistoria, RUBRICA),
        ...(vistoria.assinadaPeloAprovador && { aprovador: RUBRICA }),
      }
      return [{ ...documento('vistorias', guardada(vistoria)), arquivo }, documento('frota_assinaturas', assinaturas)]
    }),
  ]
}

function gerar(hoje: Dia, acervo: Acervo, ambiente: string): DocumentoDeExemplo[] {
  const pessoas = condutores(hoje, acervo)
  const lugares: Lugares = {
    postos: acervo<Posto>('postos'),
    clientes: acervo<Cliente>('clientes'),
    contratos: acervo<Contrato>('contratos'),
    empresaId: acervo('empresas')[0]?.id ?? '',
  }
  // One set for all the cars. Each car's steps are spread into an array before the next car
  // begins, so a later car sees the days already taken.
  const comCarro = new Set<string>()
  const carros = Array.from({ length: QUANTOS }, (_, i) => {
    const contexto: Contexto = { hoje, ambiente, pessoas, comCarro, sorteio: criarSorteio(`historia-${i}`) }
    const inicio: Historia = { veiculo: cadastrar(i, hoje, lugares), vistorias: [], estado: null }
    return [...passos(inicio.veiculo, i, contexto)].reduce(
      (historia, passo, n) => vistoriar(historia, passo, n, contexto),
      inicio,
    )
  })
  return [
    ...carros.flatMap(documentosDoCarro),
    ...pessoas.flatMap(({ cnh }) => (cnh ? documento('frota_condutores', cnh) : [])),
  ]
}

/**
 * `gerar` reads employees, holidays, postos, clients, contracts and companies from the acervo, so
 * the parts that supply them have to come before.
 */
export const parte: ParteDaDemonstracao = { depoisDe: ['cadastro', 'escalas', 'escalas/postos', 'faturamento'], gerar }
