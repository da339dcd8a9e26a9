/*
 * Shows where the money goes: one card of bars by post and one of structure spending by sector,
 * with a window for the item chosen. Posts, sectors and the structure are all turned into the same
 * shape, with an id, a name, a total and the full summary. Clicking a bar stores only the id; the
 * summary is found again from it and handed to BlocoDoResumo, without taxes, so that block shows
 * spending and not revenue.
 */
import { useState } from 'react'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import type { NomeNoEixo } from '../motor/colunas'
import { gastoDoResumo, type ResultadoDaDre, type ResumoDaDre } from '../resumos/montarDre'
import { BarrasDeGasto } from './BarrasDeGasto'
import { BlocoDoResumo } from './BlocoDoResumo'

const escopo = (id: string, nome: string, resumo: ResumoDaDre) => ({
  id,
  nome,
  resumo,
  centavos: gastoDoResumo(resumo),
})

export function OndeSeGasta({ dre, nomeDe }: { dre: ResultadoDaDre; nomeDe: NomeNoEixo }) {
  const [escolhido, escolher] = useState('')
  // The prefix keeps a post and a sector apart even if their ids were equal, since the choice is
  // searched for in one joined list.
  const postos = dre.porPosto.map(posto =>
    escopo(`posto:${posto.postoId}`, nomeDe('posto', posto.postoId) ?? 'posto', posto),
  )
  const setores = dre.porSetor.map(setor =>
    escopo(
      `setor:${setor.centroCustoId}`,
      nomeDe('setor', setor.centroCustoId) ?? seNaoVeio('centros_custo', 'setor removido'),
      setor,
    ),
  )
  const estrutura = escopo('estrutura', 'Estrutura', dre.estrutura)
  // What is left of the structure after its sectors: 100000 with sectors of 60000 and 30000 leaves
  // 10000, shown as "Sem setor definido". That line carries the structure's id, so clicking it
  // opens the whole structure. At 0 or below no line is added.
  const semSetor = setores.reduce((resto, { centavos }) => resto - centavos, estrutura.centavos)
  // Found again on each render, so an open window follows new figures, and closes if its item is
  // no longer in the list.
  const aberto = [...postos, ...setores, estrutura].find(({ id }) => id === escolhido)
  return (
    <div className="grid grid-cols-1 gap-4 lg:grid-cols-2">
      <Cartao>
        <CartaoTitulo>Gasto por posto</CartaoTitulo>
        <BarrasDeGasto gastos={postos} vazio="Nenhum custo lançado em posto." aoEscolher={escolher} />
      </Cartao>
      <Cartao>
        <CartaoTitulo
          acoes={
            <Botao variante="escritorio" onClick={() => escolher(estrutura.id)}>
              Ver a estrutura inteira
            </Botao>
          }
        >
          Estrutura: gasto por setor
        </CartaoTitulo>
        <BarrasDeGasto
          gastos={
            semSetor > 0 ? [...setores, { id: estrutura.id, nome: 'Sem setor definido', centavos: semSetor }] : setores
          }
          base={estrutura.centavos}
          vazio="Nenhum gasto de estrutura."
          aoEscolher={escolher}
        />
      </Cartao>
      {aberto && (
        <Janela open size="xl" title={aberto.nome} aoFechar={() => escolher('')}>
          <BlocoDoResumo rotulo={aberto.nome} resumo={aberto.resumo} />
        </Janela>
      )}
    </div>
  )
}
