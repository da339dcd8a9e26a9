/*
 * Renders the payroll tab of the settings: an index of steps, six collapsible blocks and a fixed
 * block about payslip items. Form data arrives in the props and passes whole to the six blocks;
 * the tab itself keeps just which of them are closed. Choosing a step in the index opens its block
 * through the same function used by the block's own toggle.
 */
import { useState } from 'react'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { BlocoDosParametros } from './BlocoDosParametros'
import { BlocoDaComplementar, BlocoDoAfastamento } from './blocosDoMesPago'
import { BlocoDaHoraExtra, BlocoDoNoturno, BlocoDoRisco, BlocoDoSalarioFamilia } from './blocosDosAdicionais'
import { IndiceDaAba, type PassoDaAba } from './navegacao'
import type { PropsDaAba } from './useRascunhoDosParametros'

/**
 * Each `alvo` must equal a block id: three are keys of `BLOCOS`, the last is the id of the block
 * written out below. Blocks may exist without a step, as `hora-extra` does.
 */
const PASSOS: PassoDaAba[] = [
  { alvo: 'adicional-noturno', titulo: 'Horas', frase: 'O noturno e a hora extra.' },
  { alvo: 'adicionais-de-risco', titulo: 'Risco e família', frase: 'As bases dos adicionais e a cota.' },
  { alvo: 'folha-complementar', titulo: 'Mês já pago', frase: 'Como se acerta o que muda depois.' },
  { alvo: 'rubricas-no-contracheque', titulo: 'Rubricas', frase: 'O que se pode lançar na Prévia.' },
]

/**
 * The order of the keys is the order on the screen, and each key becomes the block's id.
 */
const BLOCOS = {
  'adicional-noturno': BlocoDoNoturno,
  'hora-extra': BlocoDaHoraExtra,
  'adicionais-de-risco': BlocoDoRisco,
  'salario-familia': BlocoDoSalarioFamilia,
  'folha-complementar': BlocoDaComplementar,
  'afastamento-mes-pago': BlocoDoAfastamento,
}

export function AbaDaFolha(props: PropsDaAba) {
  // Holds the closed ids, so an empty list means that everything starts open.
  const [fechados, setFechados] = useState<readonly string[]>([])
  const abrir = (id: string) => setFechados(fechados.filter(outro => outro !== id))
  // A missing list and an empty one both lead to the "none" text below.
  const liberadas = props.form.rubricasLancaveis?.length
  return (
    <>
      <IndiceDaAba passos={PASSOS} aoEscolher={abrir} />
      {Object.entries(BLOCOS).map(([id, Bloco]) => {
        const aberto = !fechados.includes(id)
        const aoAlternar = () => (aberto ? setFechados([...fechados, id]) : abrir(id))
        return <Bloco key={id} {...props} id={id} recolhivel aberto={aberto} aoAlternar={aoAlternar} />
      })}
      <BlocoDosParametros
        id="rubricas-no-contracheque"
        titulo="Rubricas no contracheque"
        ajuda="Quais rubricas da empresa (comissão, prêmio, auxílio…) podem ser lançadas na Prévia e saem no contracheque com o código e o nome delas."
        acoes={<LinkDeRota to="/app/rubricas-da-empresa">Abrir as rubricas da empresa</LinkDeRota>}
      >
        <NotaDoFormulario>
          {liberadas
            ? `${liberadas} rubrica(s) da empresa já podem ser lançadas.`
            : 'Nenhuma rubrica própria liberada para lançar ainda.'}
        </NotaDoFormulario>
      </BlocoDosParametros>
    </>
  )
}
