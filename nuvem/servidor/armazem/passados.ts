import {
  ANTERIORES,
  type CamposLembrados,
  camposLembrados,
  conferirValeDesde,
  registrarAnterior,
  SEMPRE,
  type ValeDesde,
  type ValorAnterior,
} from '../../comum/anteriores'
import { caminhoDaColecao, colecaoDoDocumento, lugarDaColecao } from '../../comum/caminhos'
import { iguais, valorNoCampo } from '../../comum/consulta'
import type { DadosCrus } from '../../comum/valores'
import { diaEmSaoPaulo } from '../fuso'
import { comOutraGravacao } from './outraGravacao'
import type { Armazem, Mudanca, MudancasDoAmbiente, Perguntas } from './porta'

export interface Lembrada {
  colecao: string
  lembra: CamposLembrados
  /** A coleção de que esta é cópia: o passado é o de lá. */
  copiaDe?: string
}

const passadoEm = (dados: DadosCrus | null | undefined): ValorAnterior[] =>
  Array.isArray(dados?.[ANTERIORES]) ? (dados[ANTERIORES] as ValorAnterior[]) : []

function comPassado(dados: DadosCrus, passado: readonly ValorAnterior[]): DadosCrus {
  // Numa gravação de milhares, quase nenhum registro muda de passado.
  if (dados[ANTERIORES] === (passado.length ? passado : undefined)) return dados
  const { [ANTERIORES]: _, ...campos } = dados
  return passado.length ? { ...campos, [ANTERIORES]: passado } : campos
}

/** O passado do registro depois da mudança. */
function passadoDepoisDe(
  { id, antes, depois }: Mudanca,
  lembra: CamposLembrados,
  desde: ValeDesde | null,
  hoje: string,
) {
  // Um registro que nasce só traz passado pela mão do servidor: as páginas não o escrevem.
  if (!antes || !depois) return passadoEm(depois)
  const valeDesde = desde ?? (lembra.soComData ? SEMPRE : null)
  return camposLembrados(lembra).reduce((passado, campo) => {
    const [era, agora] = [antes, depois].map(dados => valorNoCampo({ id, dados }, campo.campo))
    return era === agora || iguais(era, agora)
      ? passado
      : registrarAnterior(passado, { ...campo, era, agora, valeDesde, hoje })
  }, passadoEm(antes))
}

/**
 * O mesmo armazém, em que cada registro guarda o que os campos lembrados já valeram: quem os muda sem dizer desde quando, ou
 * sem saber que alguém os lê no passado, deixa-o certo na mesma.
 */
export function comPassados(armazem: Armazem, lembradas: readonly Lembrada[]): Armazem {
  const porColecao = new Map(lembradas.map(lembrada => [lembrada.colecao, lembrada]))
  return comOutraGravacao(armazem, (gravacao, opcoes) => {
    const desde = new Map<string, ValeDesde | null>()
    for (const escrita of gravacao.escritas) {
      const { caminho } = escrita
      if (escrita.op === 'apagar' || !porColecao.has(lugarDaColecao(colecaoDoDocumento(caminho)).colecao)) continue
      desde.set(caminho, conferirValeDesde(escrita.dados.valeDesde) ?? desde.get(caminho) ?? null)
    }
    if (!desde.size) return armazem.gravar(gravacao, opcoes)
    const hoje = diaEmSaoPaulo(opcoes?.agora)

    function lembrar({ ambiente, mudancas }: MudancasDoAmbiente): MudancasDoAmbiente {
      const originais = new Map<string, ValorAnterior[]>()
      const comOSeu = mudancas.map((mudanca): Mudanca => {
        const { colecao, id, depois } = mudanca
        const lembrada = porColecao.get(colecao)
        if (!lembrada || lembrada.copiaDe || !depois) return mudanca
        const caminho = `${caminhoDaColecao(ambiente, colecao)}/${id}`
        const passado = passadoDepoisDe(mudanca, lembrada.lembra, desde.get(caminho) ?? null, hoje)
        originais.set(`${colecao}/${id}`, passado)
        return { ...mudanca, depois: comPassado(depois, passado) }
      })
      return {
        ambiente,
        mudancas: comOSeu.map((mudanca): Mudanca => {
          const { colecao, id, depois } = mudanca
          const { copiaDe, lembra } = porColecao.get(colecao) ?? {}
          if (!copiaDe || !depois) return mudanca
          // Sem o original no commit, a cópia está a ser refeita, e já o traz.
          const doOriginal = originais.get(`${copiaDe}/${id}`) ?? passadoEm(depois)
          const campos = new Set(camposLembrados(lembra).map(({ campo }) => campo))
          return {
            ...mudanca,
            depois: comPassado(
              depois,
              doOriginal.filter(({ campo }) => campos.has(campo)),
            ),
          }
        }),
      }
    }
    function* completar(commits: MudancasDoAmbiente[]): Perguntas<MudancasDoAmbiente[]> {
      const completos = opcoes?.completar ? yield* opcoes.completar(commits) : commits
      return completos.map(lembrar)
    }
    return armazem.gravar(gravacao, { ...opcoes, completar })
  })
}
