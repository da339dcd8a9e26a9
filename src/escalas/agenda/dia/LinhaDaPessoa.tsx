/*
 * Draws one person's line in the day's list: name, function, hours, situation and the actions on
 * offer. The rights are settled beforehand, since acoes arrives already worked out, and every
 * click just returns its action through aoAgir. Some actions get a button of their own and the
 * others stay in the menu, with an overlap that makes up for the buttons hidden on narrow screens.
 */
import { useId } from 'react'
import { corDoTexto, Selo } from '@/data/ui/avisos/Selo'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { Botao } from '@/data/ui/pagina/Botao'
import type { PessoaNaCelula } from '../celulas'
import { faltaPublicar } from '../quadro'
import type { AcaoNoDia, acoesDaPessoaNoDia } from './acoesDaPessoaNoDia'
import type { situacaoDaLinha } from './textosDoDia'

/**
 * The buttons follow this order, not that of acoes. An entry with soNaTelaLarga disappears on
 * small screens, so it must also be reachable through the menu.
 */
const A_VISTA: readonly { acao: AcaoNoDia; rotulo: string; soNaTelaLarga?: boolean }[] = [
  { acao: 'presente', rotulo: 'Marcar presente' },
  { acao: 'cobrir', rotulo: 'Cobrir', soNaTelaLarga: true },
  { acao: 'falta', rotulo: 'Lançar falta', soNaTelaLarga: true },
  { acao: 'trocar', rotulo: 'Trocar', soNaTelaLarga: true },
]

export interface PropsDaLinha {
  pessoa: PessoaNaCelula
  situacao: ReturnType<typeof situacaoDaLinha>
  faltaPendente: boolean
  acoes: ReturnType<typeof acoesDaPessoaNoDia>
  aoAgir: (acao: AcaoNoDia) => void
}

export function LinhaDaPessoa({ pessoa, situacao, faltaPendente, acoes, aoAgir }: PropsDaLinha) {
  // Several lines have buttons with the same words. Each points to this id in aria-describedby, so
  // a screen reader can tell whose button it is.
  const nome = useId()
  // The freelancer bond wins over the one-off shift: a freelancer with avulso reads "freelancer ·
  // só hoje", another person with avulso reads "cobertura · só hoje", and someone with neither
  // gets no label.
  const tipo = pessoa.vinculo === 'freelancer' ? 'freelancer' : pessoa.avulso && 'cobertura'
  // Marking as present is left out because its button shows at every width, and here it would be a
  // repeat.
  const noMenu = acoes.filter(({ acao }) => acao !== 'presente')
  // A button needs its action to be in acoes. Covering also loses its button once someone covers
  // the person, but remains in the menu if it was offered.
  const aVista = A_VISTA.filter(
    ({ acao }) => acoes.some(oferecida => oferecida.acao === acao) && !(acao === 'cobrir' && pessoa.cobertaPor),
  )
  return (
    <li aria-label={pessoa.nome} className="flex flex-wrap items-center gap-x-3 gap-y-2 py-2.5">
      <div className="min-w-0 flex-1 basis-44">
        <p className="text-sm font-medium text-slate-900">
          <span id={nome}>{pessoa.nome}</span>
          {tipo && (
            <span className="ml-1.5 font-normal text-slate-600">{pessoa.avulso ? `${tipo} · só hoje` : tipo}</span>
          )}
        </p>
        <p className="flex flex-wrap items-center gap-x-2 text-xs text-slate-600">
          {[pessoa.funcao, pessoa.horario, pessoa.semAcessoAoApp && 'sem acesso ao aplicativo']
            .filter(Boolean)
            .join(' · ')}
          {faltaPublicar(pessoa) && <Selo discreto>não publicado</Selo>}
          {pessoa.estado === 'confirmado' && (
            <Selo discreto tom="ok">
              confirmou no aplicativo
            </Selo>
          )}
        </p>
        <p title={situacao.dica} className={`text-xs font-medium ${corDoTexto[situacao.tom]}`}>
          {situacao.texto}
          {faltaPendente && pessoa.vinculo !== 'freelancer' && (
            <span className="font-normal"> · Enquanto não for aprovada, a folha segue o ponto.</span>
          )}
        </p>
      </div>
      <div className="flex items-center gap-1.5">
        {aVista.map(({ acao, rotulo, soNaTelaLarga }) => (
          <Botao
            key={acao}
            variante="escritorio"
            aria-describedby={nome}
            className={soNaTelaLarga ? 'max-sm:hidden' : ''}
            onClick={() => aoAgir(acao)}
          >
            {rotulo}
          </Botao>
        ))}
        {noMenu.length > 0 && (
          <MenuDeAcoes
            rotulo="Ações"
            rotuloAcessivel={`Ações de ${pessoa.nome}`}
            variante="escritorio"
            itens={noMenu.map(({ acao, ...item }) => ({ id: acao, ...item, aoClicar: () => aoAgir(acao) }))}
          />
        )}
      </div>
    </li>
  )
}
