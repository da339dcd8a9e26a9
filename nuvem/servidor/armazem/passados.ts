import {
  ANTERIORES,
  type CamposLembrados,
  type CampoVisto,
  camposLembrados,
  conferirValeDesde,
  mudarODia,
  mudarOQueSeViu,
  passadoDe,
  porFim,
  registrarAnterior,
  SEMPRE,
  type ValeDesde,
  type ValorAnterior,
} from '../../comum/anteriores'
import { caminhoDaColecao, colecaoDoDocumento, lugarDaColecao } from '../../comum/caminhos'
import { iguais, valorNoCampo } from '../../comum/consulta'
import { aplicarEscrita, type Escrita, type Gravacao } from '../../comum/escrita'
import { type DadosCrus, ehMapa } from '../../comum/valores'
import { diaDoNegocio } from '../fuso'
import { comOutraGravacao } from './outraGravacao'
import type { Armazem, Mudanca, MudancasDoAmbiente, Perguntas } from './porta'

export interface Lembrada {
  colecao: string
  lembra: CamposLembrados
}

function comPassado(dados: DadosCrus, passado: readonly ValorAnterior[]): DadosCrus {
  // Numa gravação de milhares, quase nenhum registro muda de passado.
  if (dados[ANTERIORES] === (passado.length ? passado : undefined)) return dados
  const { [ANTERIORES]: _, ...campos } = dados
  return passado.length ? { ...campos, [ANTERIORES]: passado } : campos
}

interface Preparada {
  campos: ReturnType<typeof camposLembrados>
  soComData: boolean
  valeSemExistir: boolean
}

interface Datas {
  valeDesde?: ValeDesde | null
  valiaDesde?: ValeDesde | null
  mudamDeDia?: readonly string[] | null
  jaValeram?: readonly ValorAnterior[]
  viu?: readonly CampoVisto[]
}

/** As escritas de um registro que valem do mesmo dia: cada data muda o que a anterior deixou. */
interface Passo {
  datas: Datas
  escritas: Escrita[]
}

/** Só os que ela grava: do passado dos outros, quem a manda pode não ter o direito de dizer nada. */
const vistosEm = ({ viu, ...dados }: DadosCrus): CampoVisto[] =>
  (Array.isArray(viu) ? viu.filter(ehMapa) : [])
    .map(({ campo, valor = null }) => ({ campo: String(campo), valor }))
    .filter(({ campo }) => Object.hasOwn(dados, campo))

interface AsDosColegas {
  /** Os campos que ficam como o colega os deixou. */
  ficam: DadosCrus
  passado: ValorAnterior[]
}

/** A mudança que um colega já fez a valer de um dia mais novo fica: do campo dele, a gravação só muda o passado. */
function asDosColegas(
  { id, antes, depois }: Mudanca,
  { campos }: Preparada,
  { valeDesde, viu }: Datas,
  hoje: string,
): AsDosColegas | null {
  if (!viu?.length || !antes || !depois) return null
  const ficam: DadosCrus = {}
  let passado = passadoDe(antes)
  for (const { campo, parte, ...como } of campos) {
    const visto = parte === undefined && viu.find(um => um.campo === campo)
    if (!visto) continue
    const era = valorNoCampo({ id, dados: antes }, campo)
    const agora = valorNoCampo({ id, dados: depois }, campo)
    const mudado = mudarOQueSeViu(passado, visto.valor, { ...como, campo, era, agora, valeDesde, hoje })
    if (!mudado) continue
    passado = mudado
    ficam[campo] = era ?? { $m: 'apagar' }
  }
  return Object.keys(ficam).length ? { ficam, passado } : null
}

/** O passado do registro depois da mudança. */
function passadoDepoisDe(
  { id, antes, depois }: Mudanca,
  { campos, soComData, valeSemExistir }: Preparada,
  { valeDesde: desde, valiaDesde, mudamDeDia, jaValeram = [] }: Datas,
  hoje: string,
  eraOPassado = passadoDe(antes ?? depois),
): ValorAnterior[] {
  // Um registro que nasce só traz passado pela mão do servidor: as páginas não o escrevem.
  if (!depois || (!antes && !(valeSemExistir && desde))) return passadoDe(depois)
  let passado = [...eraOPassado, ...jaValeram].sort(porFim)
  if (desde && valiaDesde && ![desde, valiaDesde].includes(SEMPRE)) {
    const doMes = campos.flatMap(({ campo, porMes }) => (porMes ? campo : []))
    const vai = ({ campo }: ValorAnterior) => !mudamDeDia || mudamDeDia.includes(campo)
    const mudados = mudarODia(passado.filter(vai), valiaDesde, desde, doMes)
    passado = [...passado.filter(um => !vai(um)), ...mudados].sort(porFim)
  }
  for (const { campo, porMes, emBranco, parte } of campos) {
    const era = valorNoCampo({ id, dados: antes ?? {} }, campo)
    const agora = valorNoCampo({ id, dados: depois }, campo)
    if (era === agora || iguais(era, agora)) continue
    const valeDesde = desde ?? (soComData ? SEMPRE : null)
    passado = registrarAnterior(passado, { campo, porMes, emBranco, parte, era, agora, valeDesde, hoje })
  }
  return passado
}

/** Mais do que isto, é o relógio do aparelho que foi acertado enquanto ela esperava. */
const MAIOR_ESPERA_MS = 31 * 86_400_000

/** O dia em que a gravação se fez, ainda que só agora tenha havido sinal para a mandar. */
function diaDaGravacao({ esperouMs = 0 }: Gravacao, agora = Date.now()): string {
  return diaDoNegocio(esperouMs > 0 && esperouMs < MAIOR_ESPERA_MS ? agora - esperouMs : agora)
}

/**
 * O mesmo armazém, em que cada registro guarda o que os campos lembrados já valeram: quem os muda sem dizer desde quando, ou
 * sem saber que alguém os lê no passado, deixa-o certo na mesma.
 */
export function comPassados(armazem: Armazem, lembradas: readonly Lembrada[]): Armazem {
  const porColecao = new Map(
    lembradas.map(({ colecao, lembra }): [string, Preparada] => {
      const { soComData = false, valeSemExistir = false } = lembra
      return [colecao, { campos: camposLembrados(lembra), soComData, valeSemExistir }]
    }),
  )
  return comOutraGravacao(armazem, (gravacao, opcoes) => {
    const passos = new Map<string, Passo[]>()
    for (const escrita of gravacao.escritas) {
      const { caminho } = escrita
      if (escrita.op === 'apagar' || !porColecao.has(lugarDaColecao(colecaoDoDocumento(caminho)).colecao)) continue
      const [valeDesde, valiaDesde] = [escrita.dados.valeDesde, escrita.dados.valiaDesde].map(conferirValeDesde)
      const jaValeram = passadoDe({ [ANTERIORES]: escrita.dados.jaValeram })
      const viu = vistosEm(escrita.dados)
      const mudamDeDia = escrita.dados.mudamDeDia as Datas['mudamDeDia']
      const datas = valeDesde ? { valeDesde, valiaDesde, mudamDeDia, jaValeram, viu } : null
      const doRegistro = passos.get(caminho) ?? []
      const ultimo = doRegistro.at(-1)
      if (ultimo && (!datas || [undefined, valeDesde].includes(ultimo.datas.valeDesde))) {
        ultimo.escritas.push(escrita)
        ultimo.datas = datas ?? ultimo.datas
      } else passos.set(caminho, [...doRegistro, { datas: datas ?? {}, escritas: [escrita] }])
    }
    if (!passos.size) return armazem.gravar(gravacao, opcoes)
    const agora = opcoes?.agora ?? Date.now()
    const hoje = diaDaGravacao(gravacao, agora)

    function comoFica(mudanca: Mudanca, preparada: Preparada, datas: Datas): DadosCrus {
      const deColega = asDosColegas(mudanca, preparada, datas, hoje)
      const depois = deColega
        ? aplicarEscrita(mudanca.depois, { op: 'atualizar', caminho: mudanca.id, dados: deColega.ficam }, 0)!
        : mudanca.depois!
      return comPassado(depois, passadoDepoisDe({ ...mudanca, depois }, preparada, datas, hoje, deColega?.passado))
    }
    function lembrar(ambiente: string, pedida: Mudanca): Mudanca {
      const { colecao, id } = pedida
      const preparada = porColecao.get(colecao)
      if (!preparada || !pedida.depois) return pedida
      const doRegistro = passos.get(`${caminhoDaColecao(ambiente, colecao)}/${id}`) ?? []
      let { antes } = pedida
      for (const { datas, escritas } of doRegistro.slice(0, -1)) {
        const depois = escritas.reduce((ate, escrita) => aplicarEscrita(ate, escrita, agora), antes)
        antes = comoFica({ ...pedida, antes, depois }, preparada, datas)
      }
      return { ...pedida, depois: comoFica({ ...pedida, antes }, preparada, doRegistro.at(-1)?.datas ?? {}) }
    }
    function* completar(commits: MudancasDoAmbiente[]): Perguntas<MudancasDoAmbiente[]> {
      const lembrados = commits.map(({ ambiente, mudancas }) => ({
        ambiente,
        mudancas: mudancas.map(mudanca => lembrar(ambiente, mudanca)),
      }))
      return opcoes?.completar ? yield* opcoes.completar(lembrados) : lembrados
    }
    return armazem.gravar(gravacao, { ...opcoes, completar })
  })
}
