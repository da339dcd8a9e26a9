/*
 * Carries out the plan that fills the union registry from the other registries, and returns a
 * closing sentence with the pendências. Everything is calculated before the first write; then
 * unions, instruments and role categories are saved in that order.
 */
import { SEMPRE } from '@nuvem/comum/anteriores'
import { comCategoriaSindical } from '@/cadastro/cargos/categoriasDosCargos'
import type { ParametrosDaTela } from '@/cadastro/parametros'
import { agoraEmISO } from '@/data/calendario/fuso'
import { setItem } from '@/data/gravacao/itens'
import { usuarioAtual } from '@/sessao/atual'
import type { Cadastros } from '../cadastros'
import { planoDaMontagem } from './planoDaMontagem'

export async function montarAPartirDosCadastros(tela: (Cadastros & Pick<ParametrosDaTela, 'salvar'>) | null) {
  if (!tela) throw new Error('Ainda carregando as fichas e as lotações — tente de novo em alguns segundos.')
  const { sindicatos, instrumentos, acrescimos, categoriaDasFuncoes, pendencias } = planoDaMontagem(tela, {
    em: agoraEmISO(),
    por: usuarioAtual()?.nome ?? null,
  })
  // Unions go first because the instruments refer to their ids. The writes run one by one, so a
  // failure stops the rest but keeps what was already saved.
  for (const sindicato of sindicatos) await setItem('sindicatos', sindicato.id, sindicato)
  for (const instrumento of [...instrumentos, ...acrescimos])
    await setItem('instrumentos', instrumento.id, { ...instrumento, valeDesde: SEMPRE })
  // The full list of roles is sent, and a role without an answer in the map keeps the category it
  // had.
  if (categoriaDasFuncoes.size)
    await tela.salvar({
      cargos: tela.config.cargos.map(cargo =>
        comCategoriaSindical(cargo, categoriaDasFuncoes.get(cargo.nome) ?? cargo.categoriaSindical),
      ),
    })
  const resto = pendencias.length
    ? `${pendencias.length} ponto(s) para conferir na aba Pendências.`
    : 'Nada ficou pendente.'
  return { frase: `Pronto: ${sindicatos.length + instrumentos.length} cadastro(s) novo(s). ${resto}`, pendencias }
}
