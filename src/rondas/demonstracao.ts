import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, fimDoDiaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { fotoDeExemplo } from '@/data/demonstracao/foto'
import { type Acervo, type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { criarSorteio, type Sorteio } from '@/data/demonstracao/sorteio'
import { agruparPor } from '@/data/empresa/agruparPor'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { BiometriaFacial } from '@/ponto/tipos'
import { estavaParada, instanteDaHora, limitesDaJanela, ocorrenciaAberta } from './baseamento/janelas'
import { contarNoite, resumirNoite } from './baseamento/resumoDaNoite'
import { comOsRostos, equipeDoPosto } from './fazer/equipeDoPosto'
import { carimbarRegra } from './fazer/rondaRegra'
import { visivelA } from './programar/quemVe'
import {
  chaveDaJustificativa,
  ehPontoBase,
  MOTIVOS_INCOMPLETA,
  MOTIVOS_NAO_INICIADA,
  rodaNaData,
  statusDasVoltas,
  tipoDaJustificativa,
} from './programar/rondaProgramacao'
import type {
  AlteracaoDaRonda,
  EventoNoAparelho,
  ExecucaoRonda,
  FotoRonda,
  GuardaDaRonda,
  JanelaBase,
  JustificativaRonda,
  PassagemRonda,
  PontoDeRonda,
  PosicaoDaRonda,
  Ronda,
} from './tipos'

const DIAS = 60
const MINUTO = 60_000

interface Plano extends Partial<Omit<Ronda, 'checkpoints' | 'janelasBase'>> {
  nome: string
  pontos: readonly (string | Partial<PontoDeRonda>)[]
  janela?: Partial<JanelaBase>
  guardasNoPosto: number
  /** Apagada depois de feita: só ficaram os registros. */
  apagada?: true
  /** Alguém a começou há pouco, seja que hora for. */
  emCurso?: true
}

const PLANOS: readonly Plano[] = [
  {
    // De quem entra como colaborador, que trabalha de dia.
    nome: 'Volta do condomínio',
    guardasNoPosto: 2,
    horarios: ['06:30', '09:00', '11:00', '14:00'],
    diasSemana: [1, 2, 3, 4, 5],
    pontos: ['Portaria', 'Muro dos fundos', { nome: 'Subsolo', confirmacao: 'qr' }],
    inicioAutomatico: { ativo: true, funcionarioId: '', funcionarioNome: '', ligadoPor: QUEM_ENTRA.operacoes.nome },
  },
  {
    nome: 'Casa de máquinas',
    guardasNoPosto: 1,
    horarios: ['08:00', '14:00'],
    diasSemana: [1, 2, 3, 4, 5],
    pontos: [{ nome: 'Bombas', fotoObrigatoria: true }, { nome: 'Gerador', confirmacao: 'nfc' }, 'Quadro de força'],
  },
  {
    nome: 'Estacionamento',
    guardasNoPosto: 1,
    horarios: ['07:30', '12:30', '18:30', '23:30'],
    pontos: ['Entrada', 'Piso 1', { nome: 'Piso 2', confirmacao: 'nfc', nfc: '04:A2:3F:1B:9C:52:80' }, 'Saída'],
  },
  {
    nome: 'Viatura da praça',
    guardasNoPosto: 1,
    tipo: 'permanencia',
    pontos: ['Praça central'],
    janela: { inicio: '19:00', fim: '07:00', modo: 'fixo', metaPct: 80 },
  },
  {
    nome: 'Viatura das duas entradas',
    guardasNoPosto: 1,
    tipo: 'permanencia',
    pontos: ['Norte', 'Sul'],
    janela: { inicio: '19:00', fim: '07:00', modo: 'compartilhado', metaPct: 60 },
  },
  {
    nome: 'Apoio da madrugada',
    guardasNoPosto: 1,
    tipo: 'permanencia',
    pontos: ['Guarita'],
    janela: { inicio: '22:00', fim: '05:00', modo: 'fixo' },
  },
  {
    nome: 'Docas e pátio',
    guardasNoPosto: 1,
    duracaoMin: 90,
    pontos: ['Portão B', 'Doca 1', 'Doca 2', 'Pátio'],
    emCurso: true,
  },
  {
    nome: 'Guarita 24 horas',
    // Acabou ontem: em curso, dez minutos depois de feitos os exemplos o celular dela já não dava notícia.
    status: 'Inativo',
    guardasNoPosto: 1,
    tipo: 'permanencia',
    pontos: ['Guarita da obra'],
    janela: { inicio: '00:00', fim: '23:59', modo: 'fixo', metaPct: 90 },
  },
  { nome: 'Obra do anexo', guardasNoPosto: 1, status: 'Inativo', horarios: ['21:00'], pontos: ['Tapume', 'Grua'] },
  { nome: 'Ronda nova', guardasNoPosto: 1, pontos: ['Recepção', 'Almoxarifado'] },
  { nome: 'Evento de verão', guardasNoPosto: 1, horarios: ['20:30'], pontos: ['Palco', 'Bilheteria'], apagada: true },
]

const iso = (ms: number): string => new Date(ms).toISOString()

/** A uns cem metros do outro, em volta do posto: até quatro não se tapam no mapa. */
const lugarDoPonto = ({ lat, lng }: { lat: number; lng: number }, i: number) => ({
  lat: lat + Math.sin(i * 1.7) * 0.0009,
  lng: lng + Math.cos(i * 1.7) * 0.0009,
})

function rondaDoPlano(plano: Plano, ordem: number, posto: Posto, pessoas: readonly GuardaDaRonda[]): Ronda {
  const { pontos, janela, guardasNoPosto, apagada: _, emCurso: __, ...resto } = plano
  const id = `ronda-${ordem + 1}`
  const guardas = pessoas.slice(0, guardasNoPosto)
  const checkpoints = pontos.map((ponto, i) => ({
    id: `${id}-p${i + 1}`,
    nome: '',
    ...lugarDoPonto(posto.geo!, i),
    raioM: 30,
    ordem: i + 1,
    ...(typeof ponto === 'string' ? { nome: ponto } : ponto),
  }))
  const daRonda = {
    postoId: posto.id,
    clienteId: posto.clienteId,
    guardas,
    funcionarioId: guardas[0]?.funcionarioId ?? null,
    funcionarioNome: guardas[0]?.nome ?? null,
  }
  return {
    id,
    tipo: 'percurso',
    diasSemana: [],
    horarios: [],
    duracaoMin: 45,
    encerrarAutomatico: true,
    inicioManual: 'todos',
    status: 'Ativo',
    alertas: { antecipacaoMin: 10, atrasoMin: 15, aoIniciar: true, aoConcluir: true },
    ...resto,
    ...daRonda,
    visivelA: visivelA(daRonda),
    ...(resto.inicioAutomatico &&
      guardas[0] && {
        inicioAutomatico: {
          ...resto.inicioAutomatico,
          funcionarioId: guardas[0].funcionarioId,
          funcionarioNome: guardas[0].nome,
        },
      }),
    checkpoints,
    janelasBase: janela
      ? [
          {
            id: `${id}-j1`,
            inicio: '',
            fim: '',
            toleranciaMin: 10,
            ...janela,
            pontoIds: checkpoints.map(ponto => ponto.id),
          },
        ]
      : [],
    ...(janela && {
      alertasBase: {
        // Ninguém anda na demonstração: ligado, o alarme tocaria dez minutos depois de ela nascer, e de novo a cada dez.
        ativo: false,
        toleranciaMin: 10,
        repetirMin: 10,
        avisarVigilante: true,
        silencioJustificativaMin: 30,
        supervisores: [QUEM_ENTRA.operacoes.uid],
      },
      resumoDiarioCliente: false,
    }),
  }
}

const posicaoEm = ({ lat, lng }: PontoDeRonda, ms: number, sorteio: Sorteio): PosicaoDaRonda => ({
  lat: Number((lat + sorteio.inteiro(-8, 8) / 1e5).toFixed(6)),
  lng: Number((lng + sorteio.inteiro(-8, 8) / 1e5).toFixed(6)),
  em: iso(ms),
  precisaoM: sorteio.inteiro(5, 20),
})

function comeco(ronda: Ronda, data: Dia, inicio: number, sorteio: Sorteio) {
  const guarda = sorteio.um(ronda.guardas ?? [])
  return {
    id: `${ronda.id}-${iso(inicio).slice(0, 16).replace(/\D/g, '')}`,
    rondaId: ronda.id,
    rondaNome: ronda.nome,
    clienteId: ronda.clienteId,
    postoId: ronda.postoId,
    visivelA: ronda.visivelA,
    funcionarioId: guarda.funcionarioId,
    funcionarioNome: guarda.nome,
    iniciadaPorUid: `conta-${ronda.postoId}`,
    autenticacao: 'facial' as const,
    confiancaFacial: 0.93,
    rubricaDataUrl: null,
    justificativa: null,
    data,
    iniciadaEm: iso(inicio),
    regra: carimbarRegra(ronda, iso(inicio)),
  }
}

/** Uma volta inteira, ou que parou antes do último ponto. */
function andar(ronda: Ronda, data: Dia, inicio: number, sorteio: Sorteio, inteira: boolean): ExecucaoRonda {
  const { checkpoints } = ronda
  const feitos = inteira ? checkpoints : checkpoints.slice(0, -1)
  const passagens = feitos.map((ponto, i): PassagemRonda => {
    const { lat, lng, em } = posicaoEm(ponto, inicio + (i + 1) * 6 * MINUTO, sorteio)
    const via = ponto.confirmacao === 'gps' ? undefined : ponto.nfc ? 'nfc' : ponto.confirmacao && 'qr'
    return {
      checkpointId: ponto.id,
      nome: ponto.nome,
      em,
      lat,
      lng,
      distanciaM: sorteio.inteiro(2, 20),
      ...(via && { via }),
      ...(ponto.confirmacao === 'nfc' && !ponto.nfc && { semEtiqueta: true }),
      ...(ponto.nfc && { nfcFinal: ponto.nfc.replaceAll(':', '').slice(-4) }),
    }
  })
  const fim = inicio + (feitos.length + 1) * 6 * MINUTO
  const trilha = feitos.flatMap((ponto, i) =>
    [0, 2, 4].map(minuto => posicaoEm(ponto, inicio + ((i + 1) * 6 + minuto) * MINUTO, sorteio)),
  )
  return {
    ...comeco(ronda, data, inicio, sorteio),
    finalizadaEm: iso(fim),
    passagens,
    trilha,
    ultimaPosicao: trilha.at(-1) ?? null,
    totalCheckpoints: checkpoints.length,
    status: inteira ? 'concluida' : 'incompleta',
    justificativa: inteira ? null : sorteio.um(MOTIVOS_INCOMPLETA),
  }
}

/** Uma noite de ponto base, com uma saída longa de vez em quando e, às vezes, o celular sem dar notícia. */
function ficar(ronda: Ronda, data: Dia, sorteio: Sorteio): ExecucaoRonda {
  const { deMs, ateMs: fim } = limitesDaJanela(data, ronda.janelasBase![0]!)
  const inicio = deMs + sorteio.inteiro(0, 12) * MINUTO
  const saida = sorteio.chance(0.3) ? inicio + sorteio.inteiro(60, 240) * MINUTO : Number.POSITIVE_INFINITY
  const semRede = sorteio.chance(0.2) ? inicio + sorteio.inteiro(60, 240) * MINUTO : Number.POSITIVE_INFINITY
  const duracaoDaSaida = sorteio.inteiro(15, 90) * MINUTO
  const duracaoSemRede = sorteio.inteiro(10, 40) * MINUTO
  const trilha: PosicaoDaRonda[] = []
  for (let ms = inicio; ms <= fim; ms += 5 * MINUTO) {
    const ponto = ronda.checkpoints[0]!
    const fora = ms >= saida && ms < saida + duracaoDaSaida
    trilha.push(posicaoEm(fora ? { ...ponto, lat: ponto.lat + 0.01 } : ponto, ms, sorteio))
  }
  const semInternet: EventoNoAparelho = { tipo: 'sem-internet', inicio: semRede, fim: semRede + duracaoSemRede }
  return {
    ...comeco(ronda, data, inicio, sorteio),
    finalizadaEm: iso(fim),
    passagens: [],
    trilha,
    ultimaPosicao: trilha.at(-1) ?? null,
    totalCheckpoints: 0,
    status: 'concluida',
    ...(Number.isFinite(saida) && {
      justificativasBase: [
        {
          em: iso(saida + 5 * MINUTO),
          texto: 'Apoio a outra viatura',
          por: ronda.funcionarioNome ?? '',
        },
      ],
    }),
    ...(Number.isFinite(semRede) && {
      eventosAparelho: [semInternet],
      recebeuGuardadasEm: iso(semRede + duracaoSemRede + MINUTO),
    }),
  }
}

/** Suspende a noite que vai a meio: em curso, dez minutos depois de feitos os exemplos o celular já não dava notícia. */
function semQuemDependeDoCelular(ronda: Ronda, agora: number): Ronda {
  const aMeio = (ronda.janelasBase ?? []).flatMap(janela => ocorrenciaAberta(janela, agora) ?? [])
  return aMeio.length && ronda.status !== 'Inativo'
    ? { ...ronda, pausas: aMeio.map(({ deMs, ateMs }) => ({ de: iso(deMs), ate: iso(ateMs) })) }
    : ronda
}

function execucoesDoDia(ronda: Ronda, data: Dia, hoje: Dia): ExecucaoRonda[] {
  const sorteio = criarSorteio(`${ronda.id} ${data}`)
  if (!rodaNaData(ronda, data)) return []
  if (ehPontoBase(ronda)) {
    const suspensa = estavaParada(ronda, limitesDaJanela(data, ronda.janelasBase![0]!).deMs)
    return suspensa || sorteio.chance(0.05) ? [] : [ficar(ronda, data, sorteio)]
  }
  return (ronda.horarios ?? []).flatMap(hora => {
    // As que se perderam ou ficaram a meio são de outros dias, e já têm o seu motivo.
    if (sorteio.chance(0.08) && data < hoje) return []
    const demora = sorteio.inteiro(-5, sorteio.chance(0.1) ? 25 : 8)
    const inteira = !sorteio.chance(0.1) || data === hoje
    return andar(ronda, data, instanteDaHora(data, hora) + demora * MINUTO, sorteio, inteira)
  })
}

/** O que ainda não aconteceu não se conta, e a que vai a meio está em andamento. */
const ateAgora =
  (agora: number) =>
  (execucao: ExecucaoRonda): ExecucaoRonda[] => {
    const limite = iso(agora)
    if (execucao.iniciadaEm > limite) return []
    if (!execucao.finalizadaEm || execucao.finalizadaEm <= limite) return [execucao]
    const jaFoi = ({ em }: { em: string }) => em <= limite
    const trilha = execucao.trilha.filter(jaFoi)
    return [
      {
        ...execucao,
        status: 'em_andamento',
        finalizadaEm: null,
        justificativa: null,
        trilha,
        ultimaPosicao: trilha.at(-1) ?? null,
        passagens: execucao.passagens.filter(jaFoi),
      },
    ]
  }

/** O último quarto de hora que já passou: nem acabou de começar, nem teve tempo de acabar. */
const comecoDaQueVaiAMeio = (agora: number): number => Math.floor((agora - 5 * MINUTO) / (15 * MINUTO)) * 15 * MINUTO

/** Uma ou outra ninguém explicou; das recentes, há quem saiu por emergência e ainda não disse o motivo. */
function justificar(
  ronda: Ronda,
  execucoes: readonly ExecucaoRonda[],
  dia: Dia,
  recente: boolean,
): JustificativaRonda[] {
  return statusDasVoltas(ronda, execucoes, dia, instanteDaHora(somarDias(dia, 2), ''))
    .filter(({ status }) => status === 'perdida' || status === 'incompleta')
    .flatMap(({ hora, status, execId }) => {
      const sorteio = criarSorteio(`${ronda.id} ${dia} ${hora}`)
      const como = sorteio.inteiro(0, 5)
      if (como === 0) return []
      const emergencia = recente && como === 1
      const tipo = tipoDaJustificativa(status)
      return {
        id: chaveDaJustificativa(ronda.id, dia, hora),
        rondaId: ronda.id,
        rondaNome: ronda.nome,
        clienteId: ronda.clienteId,
        postoId: ronda.postoId,
        visivelA: ronda.visivelA,
        data: dia,
        hora,
        tipo,
        execId: execId ?? null,
        motivo: emergencia
          ? 'EMERGÊNCIA — justifico depois'
          : sorteio.um(tipo === 'nao_iniciada' ? MOTIVOS_NAO_INICIADA : MOTIVOS_INCOMPLETA),
        detalhe: null,
        porUid: `conta-${ronda.postoId}`,
        pendente: emergencia,
        porNome: como === 2 ? `${QUEM_ENTRA.operacoes.nome} (coordenação)` : (ronda.funcionarioNome ?? ''),
        em: iso(instanteDaHora(dia, hora) + 60 * MINUTO),
      }
    })
}

/** As fotos obrigatórias da última semana; a execução passa a citá-las. */
function fotografar(ronda: Ronda, execucao: ExecucaoRonda): { execucao: ExecucaoRonda; fotos: FotoRonda[] } {
  const pedem = new Set(ronda.checkpoints.filter(ponto => ponto.fotoObrigatoria).map(({ id }) => id))
  const fotos = execucao.passagens
    .filter(({ checkpointId, semEtiqueta }) => pedem.has(checkpointId) || semEtiqueta)
    .map(({ checkpointId, nome, em, lat, lng }): FotoRonda => {
      const id = `${execucao.id}-${checkpointId}`
      return {
        id,
        rondaId: ronda.id,
        execucaoId: execucao.id,
        clienteId: ronda.clienteId,
        postoId: ronda.postoId,
        visivelA: ronda.visivelA,
        checkpointId,
        pontoNome: nome,
        data: execucao.data,
        em,
        lat,
        lng,
        precisaoM: 9,
        guardaNome: execucao.funcionarioNome,
        porUid: execucao.iniciadaPorUid,
        foto: `data:image/png;base64,${Buffer.from(fotoDeExemplo(id)).toString('base64')}`,
      }
    })
  const passagens = execucao.passagens.map(passagem => {
    const foto = fotos.find(({ checkpointId }) => checkpointId === passagem.checkpointId)
    return foto ? { ...passagem, fotoId: foto.id } : passagem
  })
  return { execucao: { ...execucao, passagens }, fotos }
}

const ACHADOS = [
  { categoria: 'Iluminação apagada', descricao: 'Refletor do muro dos fundos apagado.' },
  { categoria: 'Porta ou portão aberto', descricao: 'Portão de serviço encontrado aberto e fechado na hora.' },
]

function alteracaoNa(execucao: ExecucaoRonda, qual: number): AlteracaoDaRonda {
  const { id, rondaId, rondaNome, clienteId, postoId, visivelA: quemVe, data, passagens, funcionarioNome } = execucao
  const { em, lat, lng, nome, distanciaM } = passagens[0]!
  return {
    id: `${id}-alteracao`,
    rondaId,
    rondaNome,
    execucaoId: id,
    clienteId,
    postoId,
    visivelA: quemVe,
    data,
    em,
    ...ACHADOS[qual % ACHADOS.length]!,
    fotos: [],
    lat,
    lng,
    precisaoM: 12,
    pontoNome: nome,
    pontoDistanciaM: distanciaM,
    guardaNome: funcionarioNome,
    porUid: execucao.iniciadaPorUid,
    porNome: funcionarioNome,
  }
}

/** O que os gatilhos guardariam: quem pode começar uma ronda em cada posto. */
function equipesDosPostos(documentos: readonly DocumentoDeExemplo[], acervo: Acervo): DocumentoDeExemplo[] {
  const rondas = documentos
    .filter(({ colecao, dados }) => colecao === 'rondas' && dados.status !== 'Inativo')
    .map(({ id, dados }) => ({ ...dados, id }) as unknown as Ronda)
  const lotacoes = agruparPor(acervo<Lotacao>('escalas').filter(lotacaoEmVigor), ({ postoId }) => postoId)
  const rostos = new Map(
    acervo<BiometriaFacial>('biometria').flatMap(({ funcionarioId, ativo, descriptor }) =>
      ativo && descriptor?.length ? [[funcionarioId, descriptor] as const] : [],
    ),
  )
  return [...agruparPor(rondas, ({ postoId }) => postoId ?? '')].map(([id, doPosto]) =>
    documento('rondas_equipe', {
      id,
      postoId: id,
      pessoas: comOsRostos(equipeDoPosto({ lotacoes: lotacoes.get(id) ?? [], rondas: doPosto }), rostos),
    }),
  )
}

/** O que o servidor apura de manhã: a última noite que já teve a sua. */
function resumosDasNoites(
  documentos: readonly DocumentoDeExemplo[],
  dias: readonly Dia[],
  agora: number,
): DocumentoDeExemplo[] {
  const apuradaEm = (dia: Dia) => instanteDaHora(somarDias(dia, 1), '06:10')
  const dia = dias.find(noite => apuradaEm(noite) <= agora)
  if (!dia) return []
  const de = <T>(qual: string) =>
    documentos.filter(({ colecao }) => colecao === qual).map(({ id, dados }) => ({ ...dados, id }) as T)
  const execucoes = de<ExecucaoRonda>('rondas_execucoes').filter(({ data }) => data === dia)
  const rondas = de<Ronda>('rondas').filter(ronda => ehPontoBase(ronda) && ronda.clienteId)
  return [...agruparPor(rondas, ({ clienteId }) => clienteId!)].flatMap(([clienteId, doCliente]) =>
    resumirNoite(
      clienteId,
      dia,
      doCliente.flatMap(ronda =>
        contarNoite(
          ronda,
          execucoes.filter(({ rondaId }) => rondaId === ronda.id),
          dia,
          apuradaEm(dia),
        ),
      ),
    ).map(resumo => documento('rondas_resumos', resumo)),
  )
}

function gerar(hoje: Dia, acervo: Acervo): DocumentoDeExemplo[] {
  const equipes = agruparPor(
    acervo<Lotacao>('escalas').filter(({ status, funcionarioNome }) => status === 'Ativo' && funcionarioNome),
    ({ postoId }) => postoId,
  )
  const daqui = ({ id }: Posto) =>
    (equipes.get(id) ?? []).map(({ funcionarioId, funcionarioNome }) => ({
      funcionarioId,
      nome: funcionarioNome ?? '',
    }))
  const temQuemEntra = (posto: Posto) =>
    daqui(posto).some(({ funcionarioId }) => funcionarioId === QUEM_ENTRA.colaborador.funcionarioId)
  const daLimpeza = new Set(
    acervo<Funcionario>('funcionarios').flatMap(({ id, cargo }) => (cargo?.startsWith('Auxiliar') ? id : [])),
  )
  // A primeira ronda é do posto de quem entra como colaborador, e é ele quem a faz; as outras, de quem guarda.
  const postos = acervo<Posto>('postos')
    .filter(posto => posto.geo && daqui(posto).length)
    .filter(posto => temQuemEntra(posto) || !daLimpeza.has(daqui(posto)[0]!.funcionarioId))
    .toSorted((a, b) => Number(temQuemEntra(b)) - Number(temQuemEntra(a)))
  if (!postos.length) return []
  // Os exemplos de um dia que já passou são os da noite dele.
  const agora = Math.min(Date.now(), fimDoDiaNoFuso(hoje)!)
  const comecou = comecoDaQueVaiAMeio(agora)
  const dias = Array.from({ length: DIAS }, (_, i) => somarDias(hoje, -i - 1))
  // Uma noite de antes da ronda existir ninguém cobra.
  const criadoEm = iso(instanteDaHora(somarDias(hoje, -DIAS - 1), '09:00'))

  const documentos = PLANOS.flatMap((plano, i) => {
    const posto = postos[i % postos.length]!
    const pessoas = daqui(posto).toSorted(
      (a, b) =>
        Number(b.funcionarioId === QUEM_ENTRA.colaborador.funcionarioId) -
        Number(a.funcionarioId === QUEM_ENTRA.colaborador.funcionarioId),
    )
    const programada = rondaDoPlano(plano, i, posto, pessoas)
    const ronda = plano.emCurso
      ? { ...programada, horarios: [horaDoInstante(comecou)] }
      : semQuemDependeDoCelular(programada, agora)
    const noites = plano.status === 'Inativo' ? dias : [hoje, ...dias]
    const doPrograma = noites
      .filter(dia => !plano.emCurso || dia < diaNoFuso(comecou))
      .flatMap(dia => execucoesDoDia(ronda, dia, hoje))
    const aMeio = plano.emCurso
      ? [andar(ronda, diaNoFuso(comecou), comecou, criarSorteio(`${ronda.id} a meio`), true)]
      : []
    const feitas = [...aMeio, ...doPrograma].flatMap(ateAgora(agora))
    const recentes = new Set([hoje, ...dias.slice(0, 6)])
    const comFotos = feitas.map(execucao =>
      recentes.has(execucao.data) ? fotografar(ronda, execucao) : { execucao, fotos: [] },
    )
    const motivos = dias.flatMap((dia, atras) => justificar(ronda, feitas, dia, atras < 3))
    const alteracoes = feitas.filter(({ passagens }, vez) => passagens.length && vez % 17 === 5).map(alteracaoNa)
    const daVolta = agruparPor(alteracoes, ({ execucaoId }) => execucaoId)
    const contadas = (volta: string) => daVolta.get(volta)?.map(({ id, em, data }) => ({ id, em, data }))
    return [
      ...(plano.apagada ? [] : [documento('rondas', { ...ronda, criadoEm })]),
      ...comFotos.flatMap(({ execucao, fotos }) => [
        documento('rondas_execucoes', { ...execucao, alteracoes: contadas(execucao.id) ?? [] }),
        ...fotos.map(foto => documento('rondas_fotos', foto)),
      ]),
      ...motivos.map(motivo => documento('rondas_justificativas', motivo)),
      ...alteracoes.map(alteracao => documento('rondas_alteracoes', alteracao)),
    ]
  })
  return [
    ...documentos,
    ...equipesDosPostos(documentos, acervo),
    ...resumosDasNoites(documentos, dias.slice(0, 2), agora),
  ]
}

export const parte: ParteDaDemonstracao = { depoisDe: ['cadastro', 'escalas', 'escalas/postos', 'ponto/rosto'], gerar }
