/*
 * Gathers the collections, parameters and legal base a proposal depends on, then turns a proposal
 * and its calculated price into the values that document and slides are built from. The hook's
 * result is the third argument of montarProposta, whose result in turn goes into comoSeAceitou.
 * The day travels inside regras, so the document is dated by the same day the price rules carry.
 * For an accepted proposal the last step puts the values kept at sending over the live ones.
 */
import { useMemo } from 'react'
import { convencoesVigentes } from '@/cadastro/cargos/salariosDosCargos'
import { useParametrosDP } from '@/cadastro/parametros'
import { useConvencoes } from '@/cadastro/parametros/useConvencoes'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { limparDocumento } from '@/data/texto/documento'
import { enderecoPublicoDoSistema } from '@/sessao/ajustes'
import { marcaDaEmpresa } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { lerDeck } from '../../apresentacao/deck'
import { resolverApresentacao } from '../../apresentacao/resolverApresentacao'
import { juntarCamadas, textosAbaixoDaProposta } from '../camadas'
import { dadosDoDocumento, regimesDaProposta } from '../dadosDoDocumento'
import { foiAceita } from '../leituraDaProposta'
import { lerPapelEnviado } from '../papelEnviado'
import type { PrecoDaProposta, RegrasDoPreco } from '../precoDaProposta'
import type { Proposta } from '../tipos'
import { useIndicadoresDaOperacao } from '../useIndicadoresDaOperacao'

/** Tudo o que uma proposta lê dos cadastros, dos parâmetros e da Central. */
export function useFontesDaProposta() {
  const { config, carregando, erro } = useParametrosDP()
  const baseLegal = useFonteDaBase()
  const biblioteca = useConvencoes()
  const { convencoes } = biblioteca
  const identidade = useIdentidadeVisual()
  const clientes = useCollection('clientes')
  const empresas = useCollection('empresas')
  const textos = useCollection('propostas_textos')
  const modelos = useCollection('propostas_apresentacoes')
  const { indicadores, leitura: medidos } = useIndicadoresDaOperacao()
  // Read on every render, outside the memos, so the first render after midnight changes a
  // dependency of both and they recompute.
  const dia = diaDeHoje()
  const regras: RegrasDoPreco = useMemo(
    () => ({ config, convencoes, dia, baseLegal }),
    [config, convencoes, dia, baseLegal],
  )
  // A Set compares strings exactly, so each CNPJ goes through limparDocumento before it enters.
  const convencoesDeHoje = useMemo(
    () => convencoesVigentes(convencoes, dia, new Set(empresas.data.map(({ cnpj }) => limparDocumento(cnpj)))),
    [convencoes, empresas.data, dia],
  )
  return {
    convencoesDeHoje,
    clientes: clientes.data,
    empresas: empresas.data,
    textosGuardados: textos.data,
    modelosDeApresentacao: modelos.data,
    indicadores,
    identidade,
    regras,
    ...estadoDasLeituras({ carregando, erro }, biblioteca, clientes, empresas, textos, modelos, medidos),
  }
}

export type FontesDaProposta = ReturnType<typeof useFontesDaProposta>

/** O que o cliente leria se a proposta saísse agora, por este preço. */
export function montarProposta(proposta: Proposta, preco: PrecoDaProposta, fontes: FontesDaProposta) {
  const { regras, clientes, empresas, textosGuardados, modelosDeApresentacao, indicadores, identidade } = fontes
  const regimes = regimesDaProposta(proposta, preco.parametros, regras.baseLegal)
  // Returned on its own and also used as the base of the document's texts: juntarCamadas receives
  // the proposal last, and the later layer wins.
  const abaixo = textosAbaixoDaProposta(textosGuardados, proposta.modeloTextoId)
  // Stays undefined when the proposal has no company or its id is no longer in the list;
  // marcaDaEmpresa receives it like that.
  const empresa = empresas.find(({ id }) => id === proposta.empresaId)
  return {
    preco,
    regimes,
    abaixo,
    empresa,
    marca: marcaDaEmpresa(empresa, identidade),
    apresentacao: resolverApresentacao({
      daProposta: proposta.apresentacao,
      modeloId: proposta.modeloApresentacaoId,
      modelos: modelosDeApresentacao,
    }),
    dados: dadosDoDocumento({
      proposta,
      clienteNome: clientes.find(({ id }) => id === proposta.clienteId)?.nome,
      preco,
      textos: juntarCamadas(abaixo, proposta),
      indicadores,
      regimes,
      enderecoDoPortal: enderecoPublicoDoSistema(),
      hoje: regras.dia,
    }),
  }
}

export type PropostaMontada = ReturnType<typeof montarProposta>

/** Pelo preço de hoje, o papel de uma proposta já aceita diria outro valor ao cliente. */
export function comoSeAceitou(guardada: Proposta | null, montada: PropostaMontada): PropostaMontada {
  // A proposal that was sent but not accepted gives undefined here, so it keeps following the live
  // price.
  const papel = guardada && foiAceita(guardada) ? guardada.papelEnviado : undefined
  const lido = lerPapelEnviado(papel)
  // A missing paper and one that lerPapelEnviado cannot read end alike: the live assembly comes
  // back as the same object.
  if (!papel || !lido) return montada
  const deck = lerDeck(papel.apresentacao)
  // The kept brand has no logo field, so the logo comes from the live one. A deck that cannot be
  // read spreads nothing and leaves the resolved presentation in place. Regimes, lower text layer
  // and company stay live.
  return {
    ...montada,
    dados: lido.d,
    preco: { ...montada.preco, resultado: lido.r },
    marca: { ...papel.marca, logoDataUrl: montada.marca.logoDataUrl },
    ...(deck && { apresentacao: { ...montada.apresentacao, deck, aviso: null } }),
  }
}
