/*
 * Compares the catalogue with the municipal base and lets the user choose which differences to
 * apply. Proposals are computed once on opening, split into unconfirmed and already confirmed
 * ones, and shown as checkboxes. Applying builds a new catalogue from the chosen proposals and
 * hands it to the caller with their count; nothing is saved here.
 */
import { useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Janela } from '@/data/ui/janelas/Janela'
import { BASE_MUNICIPAL, type BaseMunicipal } from '../baseMunicipal'
import { aplicarPropostasDaBase, type PropostaDaBase, propostasDaBaseFiscal } from '../propostasDaBase'
import type { ServicosFiscais } from '../tipos'

interface Props {
  config: ServicosFiscais
  base?: BaseMunicipal
  aoAplicar: (catalogo: ServicosFiscais, quantas: number) => void
  aoFechar: () => void
}

export function JanelaDaBaseFiscal({ config, base = BASE_MUNICIPAL, aoAplicar, aoFechar }: Props) {
  // The initializer runs on mount alone, so the list stays put while the window is open. It also
  // keeps the same objects between renders, which the includes check in linha relies on.
  const [propostas] = useState(() => propostasDaBaseFiscal(config, base))
  // Holds just the boxes the user has touched; an id that is missing still follows its default.
  const [marcas, setMarcas] = useState<Record<string, boolean>>({})
  // Unconfirmed proposals start ticked and confirmed ones start clear. The ?? lets an explicit
  // false win over the default. With 5 proposals, 2 of them confirmed, 3 are chosen at first;
  // clearing one leaves 2, and the button reads "Aplicar 2".
  const escolhidas = propostas.filter(({ id, confirmadoPorGente }) => marcas[id] ?? !confirmadoPorGente)

  const linha = (proposta: PropostaDaBase) => (
    <LinhaDeMarcar
      key={proposta.id}
      checked={escolhidas.includes(proposta)}
      aoMudar={marcada => setMarcas({ ...marcas, [proposta.id]: marcada })}
      detalhe={proposta.fonte || 'Sem fonte registrada na pesquisa.'}
    >
      {proposta.rotulo}: {proposta.antes} → <strong>{proposta.depois}</strong>
    </LinhaDeMarcar>
  )

  // Returns false for an empty group, so its heading and note are not drawn either.
  function grupo(confirmadas: boolean, titulo: string, nota?: string) {
    const suas = propostas.filter(({ confirmadoPorGente }) => confirmadoPorGente === confirmadas)
    return (
      suas.length > 0 && (
        <section>
          <h3 className="font-semibold text-slate-900">{`${titulo} (${suas.length})`}</h3>
          {nota && <p className="text-amber-800">{nota}</p>}
          {suas.map(linha)}
        </section>
      )
    )
  }

  return (
    <Janela
      open
      size="lg"
      title="Aplicar a base fiscal do RJ"
      aoFechar={aoFechar}
      footer={
        <span className="mr-auto self-center text-xs text-slate-600">
          {escolhidas.length} de {propostas.length} escolhido(s). Nada é gravado até você clicar em Salvar no catálogo.
        </span>
      }
      principal={{
        rotulo: `Aplicar ${escolhidas.length}`,
        disabled: !escolhidas.length,
        // Builds from the config prop and the current choice at the moment of the click. The
        // button is disabled when nothing is chosen, so the count passed on is at least 1.
        aoClicar: () => aoAplicar(aplicarPropostasDaBase(config, escolhidas), escolhidas.length),
      }}
    >
      <div className="flex flex-col gap-3 text-sm text-slate-700">
        <p>
          A base fiscal (pesquisa de {diaBr(base.pesquisadaEm)}) preenche, para os municípios da sua tabela fiscal, o
          código municipal de cada serviço, a alíquota do ISS e o prazo de cancelamento. Nada é apagado.
        </p>
        {!propostas.length && <p className="font-medium">O catálogo já está igual à base fiscal — nada a aplicar.</p>}
        {grupo(false, 'Ninguém confirmou ainda')}
        {grupo(
          true,
          'Diferente do que alguém CONFIRMOU com o contador',
          'Estes vêm desmarcados. Marque só o que o contador aceitar: aplicar volta o item a "a confirmar" (em produção, o Admin confirma de novo antes de emitir).',
        )}
      </div>
    </Janela>
  )
}
