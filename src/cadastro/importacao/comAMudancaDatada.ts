import { SEMPRE, type ValeDesde } from '@nuvem/comum/anteriores'
import type { Dia } from '@/data/calendario/dias'
import { diferencasARegistrar, diferencasNosDatados } from '../contrato/coerencia'
import { type SituacoesDoS2206, termosDasDiferencas } from '../contrato/corrigirMudanca'
import { type AutorDaMudanca, registrarMudancaDeContrato } from '../contrato/registrarMudanca'
import { corrigirContrato } from '../ficha/correcaoDoContrato'
import type { Funcionario } from '../tipos'

interface QuemMuda {
  motivo: string
  autor: AutorDaMudanca
  hoje: Dia
  /** Sem ele, só o que já tem histórico muda com data, a partir de hoje: é por ele que a folha paga. */
  desde?: ValeDesde | null
  /** O que vai a caminho do governo, de que depende uma correção. */
  situacoes?: SituacoesDoS2206 | null
}

/** As mudanças da ficha com o histórico do contrato que o salário e o cargo novos pedem. */
export function comAMudancaDatada(
  ficha: Funcionario,
  mudancas: Partial<Funcionario>,
  { motivo, autor, hoje, desde, situacoes = null }: QuemMuda,
): Partial<Funcionario> {
  const proposta = { salarioCentavos: mudancas.salarioCentavos, cargo: mudancas.cargo }
  const diferencas = (desde ? diferencasARegistrar : diferencasNosDatados)(ficha, proposta)
  if (!diferencas.length) return mudancas
  const novo = termosDasDiferencas(diferencas)
  // O que valia já no dia da admissão é o contrato inicial, e não uma mudança dele.
  const corrige = desde === SEMPRE || (!!desde && desde <= (ficha.admissao ?? ''))
  const feita = corrige
    ? corrigirContrato(ficha, novo, situacoes)
    : registrarMudancaDeContrato(
        ficha,
        { motivo: 'outro', motivoTexto: motivo, aPartirDe: desde ?? hoje, novo },
        autor,
        hoje,
      )
  if (!feita.ok) throw new Error(feita.erro)
  return { ...mudancas, ...(feita.lista && { vigenciasContratuais: feita.lista }) }
}
