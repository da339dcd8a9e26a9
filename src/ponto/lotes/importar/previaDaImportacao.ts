import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, type Mes, type Periodo, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, instanteDoDia, partesNoFuso } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { palavras } from '@/data/texto/basico'
import { lembrando } from '@/data/texto/lembrando'
import { aUmaEdicao } from '@/data/texto/palavrasParecidas'
import { daPessoa, porPessoa, type Registros, separados } from '@/escalas/batidas/registrosDoPonto'
import { mesmoTipo } from '@/escalas/batidas/tiposDeBatida'
import { agruparTurnos, MESMA_BATIDA_MIN, MS_POR_MINUTO } from '@/escalas/batidas/turnosDeBatidas'
import { DESCANSO_ENTRE_JORNADAS_MIN } from '@/escalas/conferir/conflitoDaNoite'
import { minutosDoHorario } from '@/escalas/jornada/escala'
import { familiaDaEscala } from '@/escalas/jornada/familiaDaEscala'
import { MINUTOS_DO_DIA } from '@/escalas/jornada/horas'
import { pontoDesdeDaPessoa } from '@/escalas/jornada/jornadaParaFrequencia'
import { folgaNaData, jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { lotacaoNoPeriodo } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { Lotacao } from '@/escalas/tipos'
import type { BatidaLida, ChaveDaPessoa, LeituraDeBatidas } from '../../afd/leituraDeBatidas'
import { competenciasDoPeriodo } from '../../folhaManual/periodo'
import { porNome } from '../../folhaManual/quemTemFolha'
import { tetoDoTurno } from '../../frequencia/apurarMes'
import type { Batida } from '../../tipos'
import { conferirPeriodoDoLote } from '../periodoDoLote'
import type { PessoaDoLote } from '../tipos'
import {
  acertaDesde,
  type BatidaAImportar,
  idDaImportada,
  idsOcupados,
  limitesDoLote,
  minutoDe,
} from './batidaImportada'
import { noVinculo, porQueODiaNaoEntra } from './diaDaImportacao'
import { leitorDoSistema, semAsRepetidas } from './duasNoMinuto'
import { chavesLegiveis } from './planilhaDeBatidas'
import { JORNADA_MAIS_LONGA_MIN, tiposDasBatidasImportadas } from './tiposDasBatidas'
import { leitorDaTrocaDePosto } from './trocaDePosto'

export const TEXTO_DE_QUEM_NAO_ENTRA = {
  existe: 'já no sistema',
  'dia-batido': 'em dia já batido neste sistema',
  'fora-do-periodo': 'fora do período',
  'fora-do-vinculo': 'antes da admissão ou depois da saída',
  futura: 'com hora que ainda não chegou',
  'folha-fechada': 'em período com a folha fechada',
  'fora-de-ordem': 'de linhas com mais de 20h, que só um plantão de 24 horas tem',
  'outras-horas': 'de dias já importados com outras horas',
}
type PorQueNaoEntra = keyof typeof TEXTO_DE_QUEM_NAO_ENTRA

export interface PessoaDaImportacao extends Required<PessoaDoLote> {
  entram: BatidaAImportar[]
  naoEntram: PorQueNaoEntra[]
  /** As já importadas de uma jornada que outro arquivo trouxe pela metade: a última dela não era a saída. */
  acertam: BatidaAImportar[]
  /** Os dias em que ficam as horas de antes, e não as do arquivo. */
  comOutrasHoras: Dia[]
  /** Quantas tinha à volta do período, de outros arquivos: se ao gravar forem mais, esta conferência já não vale. */
  jaImportadas: number
  /** Há batidas de antes deste dia, em que a frequência da pessoa começa. */
  contaDesde?: Dia
}

export interface SemDono {
  chave: ChaveDaPessoa
  nome?: string
  batidas: number
}

interface PedidoDaImportacao extends Periodo {
  pontos: Registros<Batida>
  escalas?: readonly Lotacao[]
  agora: Date
  folhaFechada?: (competencia: Mes, pessoa: Funcionario) => boolean
}

/** Em branco quando o arquivo cobre mais do que cabe num lote. */
export function periodoDoArquivo({ batidas }: LeituraDeBatidas): Periodo {
  const instantes = batidas.map(({ ms }) => ms).sort((a, b) => a - b)
  const de = diaNoFuso(instantes[0])
  const ate = diaNoFuso(instantes.at(-1))
  return conferirPeriodoDoLote(de, ate) ? { de: '', ate: '' } : { de, ate }
}

const textoDaChave = ({ tipo, valor }: ChaveDaPessoa): string => `${tipo} ${valor}`

/** "Mª" lê-se "Ma". */
const palavrasDoNome = lembrando(nome => palavras(nome.normalize('NFKC')).filter(palavra => /^\p{L}/u.test(palavra)))

/** O primeiro, e dos outros os que distinguem alguém: nem "dos", nem uma inicial. */
const nomesDaFicha = lembrando(nome =>
  palavrasDoNome(nome).filter((palavra, i) => !i || (palavra.length >= 3 && !/^d[ao]s$/.test(palavra))),
)

/** "Fco" é Francisco, e "J", José. */
const encurta = (curto: string, nome: string): boolean => new RegExp(`^${[...curto].join('.*')}`).test(nome)

/**
 * Duas empresas têm ambas a matrícula 12, e só se veem as fichas da que está escolhida no alto: a batida que só a matrícula diz de quem é
 * tem de trazer também o nome da pessoa. O visor do relógio é curto, e o nome pode vir encurtado, ou depois de "Vig."; mas a palavra por
 * que outra pessoa se chama é um nome inteiro, e "Ana Souza" não é a Adriana Souza.
 */
function chamaSeAssim({ nome = '' }: BatidaLida, ficha: Funcionario, primeirosNomes: ReadonlySet<string>): boolean {
  const noArquivo = palavrasDoNome(nome)
  const [comeco] = noArquivo
  const nomes = nomesDaFicha(ficha.nome ?? '')
  if (!comeco || nomes.some(palavra => aUmaEdicao(palavra, comeco))) return true
  const [primeiro = '', ...outros] = nomes
  return (
    !primeirosNomes.has(comeco) &&
    outros.some(palavra => noArquivo.includes(palavra)) &&
    (noArquivo.includes(primeiro) || encurta(comeco, primeiro))
  )
}

/** Na dúvida entre duas fichas, a batida fica sem dono: na ficha errada, ela viraria salário de outro. */
function procuraDeDonos(funcionarios: readonly Funcionario[]): (batida: BatidaLida) => Funcionario | undefined {
  const fichas = funcionarios
    .filter(({ contratacaoCancelada }) => !contratacaoCancelada)
    .flatMap(ficha => chavesLegiveis(tipo => ficha[tipo]).map((chave, _, chaves) => ({ ficha, chave, chaves })))
  const porChave = agruparPor(fichas, ({ chave }) => textoDaChave(chave))
  /** O relógio que só tem o campo do PIS traz nele o CPF de quem não tem PIS. */
  const comEstaChave = (chave: ChaveDaPessoa) =>
    porChave.get(textoDaChave(chave)) ??
    ((chave.tipo === 'pis' && porChave.get(textoDaChave({ ...chave, tipo: 'cpf' }))) || [])
  const primeirosNomes = new Set(
    funcionarios.map(({ nome }) => nomesDaFicha(nome ?? '')[0] ?? '').filter(({ length }) => length >= 3),
  )
  const cpfDe = (chaves: readonly ChaveDaPessoa[]) => chaves.find(({ tipo }) => tipo === 'cpf')?.valor
  return batida => {
    const { chaves, ms } = batida
    const cpf = cpfDe(chaves)
    for (const chave of chaves) {
      const achadas = comEstaChave(chave)
        .filter(f => !cpf || (cpfDe(f.chaves) ?? cpf) === cpf)
        .filter(({ ficha }) => chave.tipo !== 'matricula' || chamaSeAssim(batida, ficha, primeirosNomes))
      // Quem saiu e voltou tem duas fichas.
      const servem = achadas.length > 1 ? achadas.filter(({ ficha }) => noVinculo(ficha, diaNoFuso(ms))) : achadas
      if (servem.length === 1) return servem[0]!.ficha
    }
  }
}

export function separarPorDono({ batidas, nomes }: LeituraDeBatidas, funcionarios: readonly Funcionario[]) {
  const porDono = agruparPor(batidas, procuraDeDonos(funcionarios))
  const semDono = [...agruparPor(porDono.get(undefined) ?? [], ({ chaves }) => textoDaChave(chaves[0]!)).values()].map(
    ([primeira, ...outras]): SemDono => {
      const chave = primeira!.chaves[0]!
      return { chave, nome: primeira!.nome || nomes.get(chave.valor), batidas: outras.length + 1 }
    },
  )
  const donos = [...porDono].flatMap(([ficha, lidas]) => (ficha ? { ficha, lidas } : []))
  return { donos: donos.sort((a, b) => porNome(a.ficha, b.ficha)), semDono }
}

/**
 * O arquivo que começa no dia 1º traz primeiro a saída da noite da véspera. Lida como entrada, trocaria o tipo de todas as da
 * semana, e as horas de descanso passariam por trabalhadas.
 */
function ehSaidaDaVespera(ms: number, lotacao: Lotacao | undefined): boolean {
  const dia = diaNoFuso(ms)
  const vespera = somarDias(dia, -1)
  if (!lotacao || folgaNaData(lotacao, vespera)) return false
  const [entrada, saida] = (['horaEntrada', 'horaSaida'] as const).map(hora =>
    minutosDoHorario(jornadaNaData(lotacao, vespera)[hora]),
  )
  if (entrada == null || saida == null || saida >= entrada) return false
  return Math.abs(ms - instanteDoDia(dia, saida)) < Math.abs(ms - instanteDoDia(dia, entrada))
}

const PERTO_DA_HORA_MIN = 120

/** O que a escala espera de quem bate a esta hora, num dia de trabalho; sem horas nela, quem descansou chega. */
function peloHorario(ms: number, anterior: number, lotacao: Lotacao | undefined): 'Entrada' | 'Saída' | undefined {
  const { dataISO, minutosDoDia } = partesNoFuso(ms)
  const { horaEntrada, horaSaida, tipoJornada } = lotacao ? jornadaNaData(lotacao, dataISO) : {}
  const [daEntrada, daSaida] = [horaEntrada, horaSaida].map(hora => {
    const minutos = Math.abs(minutosDoDia - (minutosDoHorario(hora) ?? Number.NaN))
    return Math.min(minutos, MINUTOS_DO_DIA - minutos)
  }) as [number, number]
  if (Number.isNaN(daEntrada + daSaida)) {
    const plantaoMin = (familiaDaEscala(tipoJornada).horasDoPlantao ?? 0) * 60 + PERTO_DA_HORA_MIN
    const descansoMin = Math.max(DESCANSO_ENTRE_JORNADAS_MIN, plantaoMin)
    return ms - anterior >= descansoMin * MS_POR_MINUTO ? 'Entrada' : undefined
  }
  if (Math.min(daEntrada, daSaida) > PERTO_DA_HORA_MIN || daEntrada === daSaida) return undefined
  if (daSaida < daEntrada) return 'Saída'
  return folgaNaData(lotacao!, dataISO) ? undefined : 'Entrada'
}

const UM_DIA_MS = MINUTOS_DO_DIA * MS_POR_MINUTO

/**
 * A planilha de um plantão de 24 horas traz a saída à hora da entrada, ou pouco depois: é a do dia seguinte. De quem não os faz, a linha
 * que passa das 20 horas tem uma coluna que não é batida, ou as horas trocadas.
 */
function separarPlantoes(lidas: readonly BatidaLida[], lotacao: Lotacao | undefined) {
  const daLinha = agruparPor(lidas, ({ linha }) => linha)
  const fazPlantao = (entrada: number) =>
    !!lotacao && familiaDaEscala(jornadaNaData(lotacao, diaNoFuso(entrada)).tipoJornada).horasDoPlantao === 24
  const trocadas = new Set<number>()
  const comASaida = lidas.map(lida => {
    const primeira = lida.lugar === 'Saída' && daLinha.get(lida.linha)!.find(({ lugar }) => lugar === 'Entrada')
    if (!primeira) return lida
    const entrada = primeira.ms
    const minutos = (lida.ms - entrada) / MS_POR_MINUTO
    if (minutos > JORNADA_MAIS_LONGA_MIN && !fazPlantao(entrada)) trocadas.add(lida.linha)
    return minutos <= PERTO_DA_HORA_MIN && fazPlantao(entrada) ? { ...lida, ms: lida.ms + UM_DIA_MS } : lida
  })
  const lidasEmOrdem = comASaida.filter(({ linha }) => !trocadas.has(linha))
  return { lidas: lidasEmOrdem, foraDeOrdem: lidas.length - lidasEmOrdem.length }
}

const importadaComoVeio = ({ metodo, desconsiderada }: Batida): boolean => metodo === 'importado' && !desconsiderada

/** A batida que ficou sozinha abre a jornada de quem diz bater por essa hora. */
function saoDasMesmasHoras(linha: readonly BatidaLida[], jornada: readonly Batida[]): boolean {
  const folga = jornada.length > 1 ? 0 : MESMA_BATIDA_MIN * MS_POR_MINUTO
  const [primeira, ultima] = [jornada[0]!, jornada.at(-1)!].map(({ data }) => Date.parse(data)) as [number, number]
  return linha[0]!.ms < ultima + folga && linha.at(-1)!.ms > primeira - folga
}

/**
 * As linhas que corrigem uma jornada já importada: dizem outra hora para o mesmo lugar dela, e a de antes já não está no arquivo. Lado a
 * lado, as duas pagariam horas que ninguém trabalhou. A hora que só falta no arquivo não foi corrigida: o relógio do refeitório não
 * tem as entradas nem as saídas.
 */
function linhasCorrigidas(
  lidas: readonly BatidaLida[],
  noSistema: readonly Batida[],
  maisLongaMin: number,
): ReadonlySet<number> {
  const minutosDoArquivo = new Set(lidas.map(({ ms }) => minutoDe(ms)))
  const minutoDela = ({ data }: Batida) => minutoDe(Date.parse(data))
  const sumiu = (batida: Batida) => !minutosDoArquivo.has(minutoDela(batida))
  const jornadas = agruparTurnos(noSistema.filter(importadaComoVeio), maisLongaMin).filter(({ marks }) =>
    marks.some(sumiu),
  )
  const corrige = (linha: readonly BatidaLida[]) =>
    jornadas.some(
      ({ marks }) =>
        saoDasMesmasHoras(linha, marks) &&
        linha.some(({ lugar, ms }) => {
          const doLugar = marks.filter(({ tipo }) => lugar && mesmoTipo(tipo, lugar))
          return doLugar.some(sumiu) && !doLugar.some(batida => minutoDela(batida) === minutoDe(ms))
        }),
    )
  const porLinha = agruparPor(lidas, ({ linha }) => linha)
  return new Set([...porLinha].flatMap(([numero, linha]) => (corrige(linha) ? numero : [])))
}

/** Uma jornada entra inteira, pelo dia em que começou. */
export function avaliadorDaImportacao({ de, ate, agora, folhaFechada, ...pedido }: PedidoDaImportacao) {
  const pontos = separados(pedido.pontos)
  const escalas = porPessoa(pedido.escalas ?? [])
  const competencias = competenciasDoPeriodo(de, ate)
  const emVolta = limitesDoLote({ de, ate })
  return ({ ficha, lidas: comoVieram }: { ficha: Funcionario; lidas: readonly BatidaLida[] }): PessoaDaImportacao => {
    const { id: funcionarioId, nome } = ficha
    const lotacao = lotacaoNoPeriodo(escalas.get(funcionarioId) ?? [], ficha, { de, ate })
    const { lidas, foraDeOrdem } = separarPlantoes(comoVieram, lotacao)
    const trocaDePosto = leitorDaTrocaDePosto(escalas.get(funcionarioId) ?? [], { de, ate })
    const noSistema = daPessoa(pontos, funcionarioId)
    const emJornadas = lidas.some(({ grupo }) => grupo)
    const foraPeloDia = porQueODiaNaoEntra(ficha, noSistema)
    const fechada = competencias.some(mes => folhaFechada?.(mes, ficha))
    const tetos = lotacao ? competencias.map(mes => tetoDoTurno(lotacao, mes)) : []
    const maisLongaMin = Math.max(JORNADA_MAIS_LONGA_MIN, ...tetos)
    const corrigidas = emJornadas && !fechada ? linhasCorrigidas(lidas, noSistema, maisLongaMin) : new Set()
    const doArquivo = semAsRepetidas(lidas, dia => !!lotacao && folgaNaData(lotacao, dia)).map(lida => ({
      ...lida,
      soNoSistema: false,
      corrige: corrigidas.has(lida.linha),
    }))
    const minutosDoArquivo = new Set(lidas.map(({ ms }) => minutoDe(ms)))
    // A linha de uma planilha é uma jornada inteira; o relógio pode ter sido lido no meio de uma.
    const deAntes = emJornadas
      ? []
      : noSistema
          .filter(importadaComoVeio)
          .map(({ data }) => ({ ms: Date.parse(data), lugar: undefined, soNoSistema: true, corrige: false }))
          .filter(({ ms }) => !minutosDoArquivo.has(minutoDe(ms)))
    const lidasEmOrdem = [...doArquivo, ...deAntes]
      .sort((a, b) => a.ms - b.ms)
      .map(lida => ({ ...lida, funcionarioId, data: new Date(lida.ms).toISOString() }))
    const { existentes, estaSo } = leitorDoSistema(noSistema, lidasEmOrdem, emJornadas)
    const mudaDeTipo = (batida: Batida) =>
      batida.id === idDaImportada(batida) &&
      estaSo(batida) &&
      importadaComoVeio(batida) &&
      !fechada &&
      diaNoFuso(batida.data) >= acertaDesde(de) &&
      diaNoFuso(batida.data) <= ate
    const comecaNaSaida = !emJornadas && !!lidasEmOrdem[0] && ehSaidaDaVespera(lidasEmOrdem[0].ms, lotacao)
    const emOrdem = lidasEmOrdem.map((lida, i) => {
      const existente = existentes[i]
      const tipoDaPrimeira = i === 0 && comecaNaSaida ? ('Saída' as const) : undefined
      const fixo = existente && !mudaDeTipo(existente) ? existente.tipo : tipoDaPrimeira
      const anterior = lidasEmOrdem[i - 1]?.ms ?? lida.ms
      return {
        ...lida,
        existente,
        fixo,
        peloHorario: lida.lugar ? undefined : peloHorario(lida.ms, anterior, lotacao),
        noutroPosto: trocaDePosto(anterior, lida.ms),
      }
    })

    const ocupados = idsOcupados(noSistema)
    function porQueNaoEntra(
      batida: BatidaAImportar,
      dia: Dia,
      { existente, corrige }: { existente?: Batida; corrige: boolean },
    ): PorQueNaoEntra | null {
      if (dia < de || dia > ate) return 'fora-do-periodo'
      const peloDia = foraPeloDia(dia)
      if (corrige && !peloDia) return 'outras-horas'
      if (existente || ocupados.has(idDaImportada(batida))) return 'existe'
      if (peloDia) return peloDia
      if (Date.parse(batida.data) > +agora) return 'futura'
      return fechada ? 'folha-fechada' : null
    }

    const diaDaJornada: Dia[] = []
    const tipos = tiposDasBatidasImportadas(emOrdem, maisLongaMin)
    const avaliadas = emOrdem.flatMap(({ data, existente, soNoSistema, corrige }, i) => {
      if (soNoSistema) return []
      const { tipo, jornada } = tipos[i]!
      diaDaJornada[jornada] ??= diaNoFuso(data)
      const dia = diaDaJornada[jornada]
      const batida: BatidaAImportar = { funcionarioId, tipo, data }
      if (ocupados.has(idDaImportada(batida))) batida.segunda = true
      const motivo = porQueNaoEntra(batida, dia, { existente, corrige })
      if (!motivo) ocupados.add(idDaImportada(batida))
      return { batida, jornada, dia, motivo }
    })
    const entram = avaliadas.filter(({ motivo }) => !motivo)
    const comNovas = new Set(entram.map(({ jornada }) => jornada))
    const acertam = emOrdem.flatMap(({ existente, fixo, soNoSistema, corrige }, i): BatidaAImportar[] => {
      const { tipo, jornada } = tipos[i]!
      if (!existente || fixo || corrige || mesmoTipo(existente.tipo, tipo)) return []
      const aoAlcance = soNoSistema ? comNovas.has(jornada) : comNovas.size > 0
      return aoAlcance ? [{ funcionarioId, tipo, data: existente.data }] : []
    })
    const desde = pontoDesdeDaPessoa(ficha)
    return {
      funcionarioId,
      nome,
      batidas: entram.length,
      dias: new Set(entram.map(({ dia }) => dia)).size,
      entram: entram.map(({ batida }) => batida),
      naoEntram: [
        ...avaliadas.flatMap(({ motivo }) => motivo ?? []),
        ...Array.from({ length: foraDeOrdem }, () => 'fora-de-ordem' as const),
      ],
      acertam,
      comOutrasHoras: [...new Set(avaliadas.flatMap(({ motivo, dia }) => (motivo === 'outras-horas' ? dia : [])))],
      jaImportadas: noSistema.filter(
        ({ metodo, data }) => metodo === 'importado' && data >= emVolta.de && data <= emVolta.ate,
      ).length,
      ...(desde && entram.some(({ dia }) => dia < desde) && { contaDesde: desde }),
    }
  }
}
