import { consultarBaseNaData } from '@/data/base/consulta'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { ajustesDaCentral, alcancesDaCentral, CHAVE_DO_REGIME } from '@/data/contador/mapeamentos'
import { entradaDoMapa } from '@/data/contador/seloDoCampo'
import type { EscopoDoValor, ItemDoRascunho, ValorDoContador } from '@/data/contador/valorDoContador'
import { ehHerdado, escoposEmJogo, identidadeDoValor, valoresDoDia } from '@/data/contador/vigencia'
import { agruparPor } from '@/data/empresa/agruparPor'
import { ENTRADAS_DIRETAS, entradasDoAlcance, nomeDoRegistro, type RegistroNoAlcance } from '../trava/camposDoRegistro'
import { ILEGIVEL, lerCampo, temLeitura, valorNoRegistro } from '../trava/traducoes'
import { chaveDoCatalogo, chaveSegueALei } from './chaves'
import { problemaDoValor } from './conferirItem'
import type { LeituraDoSistema, MudancaDesdeAImportacao, ResumoDaLinhaDeBase } from './tipos'

const LEITURAS_POR_VALOR = 5

interface Leitura extends LeituraDoSistema {
  alvo: RegistroNoAlcance
  /** O contador viu que o registro difere do que se publicou, e aceitou-o assim. */
  aceita: boolean
}

function leiturasDaChave(chave: string, alvos: readonly RegistroNoAlcance[], hoje: Dia): Leitura[] {
  const entradas = ENTRADAS_DIRETAS.filter(entrada => entrada.chave === chave && temLeitura(entrada))
  return entradas.flatMap(entrada =>
    alvos
      .filter(({ alcance }) => alcance === entrada.alcance)
      .flatMap(alvo => {
        const valor = valorNoRegistro(entrada, alvo.registro)
        if (valor === null) return []
        const legivel = valor !== ILEGIVEL && !problemaDoValor(valor, chaveDoCatalogo(chave)!, hoje)
        const aceita = !!entradaDoMapa(alvo.registro, ajustesDaCentral, entrada.campo)
        return { alvo, aceita, legivel, rotulo: nomeDoRegistro(alvo), valorNaBase: legivel ? valor : null }
      }),
  )
}

/** O cadastro e a regra padrão falam pela empresa. */
const leituraDaEmpresa = (leituras: Leitura[]): Leitura | undefined =>
  leituras.find(({ alvo }) => alvo.alcance === 'empresas' || (alvo.alcance === 'config_dp' && alvo.registro.retencoes))

/**
 * Sem que o cadastro fale por ela, o que uma linha de base anterior disse da empresa; e só depois a maioria dos contratos, que
 * hoje pode estar numa exceção com fim. Nulo: o contador escolhe.
 */
function valorDaEmpresa(leituras: Leitura[], deAntes: unknown): unknown {
  const propria = leituraDaEmpresa(leituras)
  if (propria) return propria.valorNaBase
  const temExcecao = leituras.some(({ alvo }) => alvo.alcance === 'contratos')
  if (temExcecao && deAntes !== null) return deAntes
  const grupos = [...agruparPor(leituras, ({ valorNaBase }) => valorNaBase)].sort(([, a], [, b]) => b.length - a.length)
  return grupos.length === 1 || temExcecao ? grupos[0]![0] : null
}

const segue = ({ valorNaBase, aceita }: Leitura, decidido: ValorDoContador | null): boolean =>
  !!decidido && (aceita || valorNaBase === decidido.valor)

/** O que um contador já decidiu, e ainda vale ou vai valer: só o herdado se importa outra vez. */
function decisoesDoContador(publicados: readonly ValorDoContador[], hoje: Dia) {
  const vigentes = valoresDoDia(publicados, hoje)
  const futuras = publicados.filter(valor => !ehHerdado(valor) && valor.vigencia.inicio > hoje)
  return {
    vigentes,
    emVigor(chave: string, ...escopos: EscopoDoValor[]): ValorDoContador | null {
      const valor = vigentes(chave, escopos)
      return valor && !ehHerdado(valor) ? valor : null
    },
    vesperaDaProxima(item: Pick<ItemDoRascunho, 'chave' | 'escopo' | 'dimensoes'>): Dia | null {
      const [proxima] = futuras
        .filter(valor => identidadeDoValor(valor) === identidadeDoValor(item))
        .map(({ vigencia }) => vigencia.inicio)
        .sort()
      return proxima ? somarDias(proxima, -1) : null
    },
  }
}

/**
 * `alvos` são os registros em aberto da empresa, e `publicados`, os valores dela. Publicada como sai daqui, a linha de base
 * não muda nenhum contrato nem toma o lugar do que um contador decidiu.
 */
export function importarLinhaDeBase(
  empresaId: string,
  alvos: readonly RegistroNoAlcance[],
  publicados: readonly ValorDoContador[],
  hoje: Dia,
  base: BaseParaCalculo,
) {
  const itens: ItemDoRascunho[] = []
  const origens: Record<string, LeituraDoSistema[]> = {}
  const resumo: ResumoDaLinhaDeBase = { herdados: 0, escolhas: 0, excecoes: 0, valeALei: 0, ilegiveis: 0 }
  const inicio: Dia = `${hoje.slice(0, 7)}-01`
  const decisoes = decisoesDoContador(publicados, hoje)
  const daEmpresa: EscopoDoValor = { tipo: 'cnpj', id: empresaId }
  for (const chave of new Set(ENTRADAS_DIRETAS.map(entrada => entrada.chave))) {
    const incluir = (escopo: EscopoDoValor, valor: unknown) => {
      resumo[valor === null ? 'escolhas' : escopo.tipo === 'contrato' ? 'excecoes' : 'herdados']++
      const lugar = { chave, escopo, dimensoes: {} }
      itens.push({
        ...lugar,
        empresaId,
        valor,
        unidade: chaveDoCatalogo(chave)!.unidade,
        vigencia: { inicio, fim: decisoes.vesperaDaProxima(lugar) },
        justificativa: null,
        evidencia: null,
        fonte: null,
      })
    }
    const todas = leiturasDaChave(chave, alvos, hoje)
    const lidas = todas.filter(({ legivel }) => legivel)
    resumo.ilegiveis += todas.length - lidas.length
    origens[chave] = [...agruparPor(todas, ({ valorNaBase }) => valorNaBase).values()]
      .flatMap(iguais => iguais.slice(0, LEITURAS_POR_VALOR))
      .map(({ legivel, rotulo, valorNaBase }) => ({ legivel, rotulo, valorNaBase }))

    // Herdar a alíquota que a lei manda hoje a deixaria parada no dia em que a lei mudasse.
    const daLei = chaveSegueALei(chave) ? consultarBaseNaData(chave, hoje, base) : null
    const decidido = decisoes.emVigor(chave, daEmpresa)
    const propria = daLei ? undefined : leituraDaEmpresa(lidas)
    const mantido = !propria || segue(propria, decidido) ? decidido : null
    const valorDaLei = daLei?.tipo === 'valor' ? daLei.valor : null
    const deAntes = decisoes.vigentes(chave, [daEmpresa])?.valor ?? null
    const padrao = daLei ? valorDaLei : mantido ? mantido.valor : valorDaEmpresa(lidas, deAntes)
    if (daLei) resumo.valeALei += Number(lidas.some(({ valorNaBase }) => valorNaBase === padrao))
    else if (!mantido && (lidas.length || chave === CHAVE_DO_REGIME)) incluir(daEmpresa, padrao)
    for (const leitura of lidas) {
      const { alvo, valorNaBase } = leitura
      if (alvo.alcance !== 'contratos' || valorNaBase === padrao) continue
      const { registro } = alvo
      const doContrato = escoposEmJogo(null, lerCampo(registro, 'fiscal.servicoId') as string | null, registro.id)
      if (!segue(leitura, decisoes.emVigor(chave, ...doContrato) ?? mantido))
        incluir({ tipo: 'contrato', id: registro.id }, valorNaBase)
    }
  }
  return { itens, origens, resumo }
}

/** Por registro, o que cada campo do contador guardava. */
export type RetratoDosCampos = Record<string, Record<string, unknown>>

const nomeNoRetrato = ({ alcance, registro }: RegistroNoAlcance) => `${alcance}/${registro.id}`

export const retratoDosCampos = (alvos: readonly RegistroNoAlcance[]): RetratoDosCampos =>
  Object.fromEntries(
    alvos.map(alvo => [
      nomeNoRetrato(alvo),
      Object.fromEntries(entradasDoAlcance(alvo.alcance).map(({ campo }) => [campo, lerCampo(alvo.registro, campo)])),
    ]),
  )

/** O registro criado depois da importação também conta: a publicação passaria por cima do que se digitou nele. */
export const mudancasDesdeAImportacao = (
  retrato: RetratoDosCampos,
  alvos: readonly RegistroNoAlcance[],
): MudancaDesdeAImportacao[] =>
  alvos.flatMap(alvo =>
    entradasDoAlcance(alvo.alcance).flatMap(({ campo, traducao }) => {
      const naImportacao = retrato[nomeNoRetrato(alvo)]?.[campo] ?? null
      const agora = lerCampo(alvo.registro, campo)
      if ((naImportacao || null) === (agora || null)) return []
      return {
        rotulo: nomeDoRegistro(alvo),
        colecao: alcancesDaCentral[alvo.alcance].colecao,
        docId: alvo.registro.id,
        campo,
        naImportacao,
        agora,
        traducao,
        quem: null,
        quando: null,
      }
    }),
  )
