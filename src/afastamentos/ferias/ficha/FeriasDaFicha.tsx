/*
 * Lists a person's holiday periods inside the open employee file and opens the window that books
 * new ones. The records and the actions are obtained once, in `Periodos`, and handed down to every
 * `PeriodoDeFerias`, which also receives the whole list because one period may depend on another
 * that was cancelled. A file not yet saved has no person to read holidays for, so it shows a
 * notice and none of those hooks run.
 */
import { CalendarPlus, Palmtree } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { FichaAberta, PropsDaAba } from '@/cadastro/ficha/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { FeriasDeAntes } from '../FeriasDeAntes'
import { feriadosDeQuemSai } from '../feriadosDeQuemSai'
import { LancamentoDeFerias } from '../LancamentoDeFerias'
import { PeriodoDeFerias } from './PeriodoDeFerias'
import { useAcoesDasFerias, useFeriasDaPessoa } from './useFeriasDaFicha'

/**
 * All the hooks come before the early returns for error and loading; moving one below them would
 * change the order of hooks between renders, which React does not allow.
 */
function Periodos({ ficha, pessoa }: { ficha: FichaAberta; pessoa: Funcionario }) {
  const { registros, carregando, erro } = useFeriasDaPessoa(pessoa.id)
  const acoes = useAcoesDasFerias(ficha, pessoa)
  const [lancando, setLancando] = useState(false)
  // The same function serves saving and cancelling: the window only closes, and the list shows the
  // new period when the reading brings it.
  const fechar = () => setLancando(false)
  const podeMudar = ficha.pode.editar
  const { postos, parametros, lotacoes } = ficha
  // The calendar depends on the posts where the person works, so it is rebuilt when the
  // allocations change and otherwise kept.
  const feriados = useMemo(
    () => feriadosDeQuemSai(postos, parametros, hoje())(pessoa, lotacoes),
    [postos, parametros, pessoa, lotacoes],
  )
  // The error is tested before the loading state, so a failed reading shows its message and not an
  // empty list.
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as férias')} />
  if (carregando) return <Esqueleto linhas={2} altura="h-24" />
  // False for those who cannot edit, and then React draws nothing in its place. It goes in the
  // title when there are periods and in the empty notice when there are none, so the button
  // appears once.
  const lancar = podeMudar && (
    <Botao variante="escritorio" icone={<CalendarPlus aria-hidden size={14} />} onClick={() => setLancando(true)}>
      Lançar férias
    </Botao>
  )
  return (
    <>
      <SecaoDaPagina>
        <CartaoTitulo acoes={registros.length > 0 && lancar}>Férias</CartaoTitulo>
        {registros.length ? (
          <ul className="divide-y divide-slate-200">
            {registros.map(ferias => (
              <PeriodoDeFerias
                key={ferias.id}
                ferias={ferias}
                registros={registros}
                quem={{ ...ficha, pessoa }}
                hoje={hoje()}
                feriados={feriados}
                podeMudar={podeMudar}
                acoes={acoes}
              />
            ))}
          </ul>
        ) : (
          <Vazio
            icone={<Palmtree aria-hidden />}
            titulo="Nenhuma férias lançada"
            dica="Os dias lançados saem da escala, não contam como falta e não entram na compra dos vales."
            acao={lancar}
          />
        )}
        {lancando && (
          <Janela open aoFechar={fechar} title="Lançar férias" subtitulo={pessoa.nome}>
            <LancamentoDeFerias
              funcionario={pessoa}
              registrosDaPessoa={registros}
              hoje={hoje()}
              feriados={feriados}
              aoSalvar={fechar}
              aoCancelar={fechar}
            />
          </Janela>
        )}
      </SecaoDaPagina>
      <FeriasDeAntes pessoa={pessoa} registros={registros} podeMudar={podeMudar} />
    </>
  )
}

/** As férias são da pessoa já cadastrada: numa ficha nova ainda não há de quem. */
export const FeriasDaFicha = ({ ficha }: PropsDaAba) =>
  ficha.guardada ? (
    <Periodos ficha={ficha} pessoa={ficha.guardada} />
  ) : (
    <SecaoDaPagina>
      <Vazio icone={<Palmtree aria-hidden />} titulo="Cadastre a pessoa para lançar as férias dela" />
    </SecaoDaPagina>
  )
