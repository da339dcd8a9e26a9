/*
 * Lists a person's vacations and opens the window to enter new ones, for people already saved in
 * the register. The period list and the actions depend on the saved person, while permission and
 * extra holidays come from the open record. Entering vacations first needs the person's absences,
 * since they reduce the days of entitlement; the form therefore opens only after they have been
 * read with the server reachable. The window is mounted on request and discarded on closing, so
 * that check starts over at the next opening.
 */
import { onde } from '@nuvem/cliente/banco'
import { CalendarPlus, Palmtree } from 'lucide-react'
import { useState } from 'react'
import { FormularioDeLancamentoDeFerias } from '@/afastamentos/ferias/FormularioDeFerias'
import type { Ferias } from '@/afastamentos/tipos'
import { hoje } from '@/data/calendario/fuso'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useOcorrencias } from '../equipe/useOcorrencias'
import type { FichaAberta, PropsDaAba } from '../ficha/contrato'
import type { Funcionario } from '../tipos'
import { PeriodoDeFerias } from './PeriodoDeFerias'
import { useAcoesDasFerias, useFeriasDaPessoa } from './useFeriasDaFicha'

interface PropsDoLancamento {
  pessoa: Funcionario
  registros: readonly Ferias[]
  feriadosExtras: readonly string[] | undefined
  aoFechar: () => void
}

/**
 * Saving and cancelling both end in aoFechar, which unmounts the window.
 */
function LancarFerias({ pessoa, registros, feriadosExtras, aoFechar }: PropsDoLancamento) {
  // Both conditions go into the query, so what arrives is already limited to this person's
  // absences; only their dates are passed to the form.
  const faltas = useOcorrencias('ocorrencias', onde('funcionarioId', '==', pessoa.id), onde('status', '==', 'Falta'))
  const temServidor = useTemServidor()
  // A cópia deste aparelho pode não ter as faltas, e cada grupo delas tira dias de direito.
  const [contadas, setContadas] = useState(false)
  // Setting state during render is allowed here because the !contadas test makes it happen once;
  // without it React would render in a loop. Once set, it stays set, so losing the connection
  // later does not take away a form that is being filled in.
  if (!contadas && temServidor && !faltas.loading && !faltas.error) setContadas(true)
  // The offline test comes first, so absences read from the device alone do not open the form. A
  // later loading or error state still replaces it, even after the count succeeded.
  return (
    <Janela open onClose={aoFechar} title="Lançar férias" subtitulo={pessoa.nome}>
      {!temServidor && !contadas ? (
        <Aviso gravidade="atencao" papel="status">
          Sem internet não dá para contar as faltas de {pessoa.nome}, e delas saem os dias de direito. O lançamento abre
          aqui quando a conexão voltar.
        </Aviso>
      ) : faltas.loading ? (
        <p className="text-sm text-slate-600">Lendo as faltas de {pessoa.nome} para contar os dias de direito…</p>
      ) : faltas.error ? (
        <ErroComTentar mensagem={mensagemDeErro(faltas.error, 'ler as faltas')} />
      ) : (
        <FormularioDeLancamentoDeFerias
          funcionario={pessoa}
          registrosDaPessoa={registros}
          datasDeFalta={faltas.data.map(({ data }) => data)}
          hoje={hoje()}
          feriadosExtras={feriadosExtras}
          aoSalvar={aoFechar}
          aoCancelar={aoFechar}
        />
      )}
    </Janela>
  )
}

function Periodos({ ficha, pessoa }: { ficha: FichaAberta; pessoa: Funcionario }) {
  // The hooks here must stay above the early returns for error and loading, since React needs the
  // same hooks in the same order at each render.
  const { registros, loading, error } = useFeriasDaPessoa(pessoa.id)
  const acoes = useAcoesDasFerias(ficha, pessoa)
  const [lancando, setLancando] = useState(false)
  const podeMudar = ficha.pode.editar
  if (error) return <ErroComTentar mensagem={mensagemDeErro(error, 'ler as férias')} />
  if (loading) return <Esqueleto linhas={2} altura="h-24" />
  // Becomes false without edit permission, and React renders nothing for false. The same button
  // serves two places that exclude each other: the title when there are vacations, the empty
  // notice when there are none.
  const lancar = podeMudar && (
    <Botao variante="escritorio" icone={<CalendarPlus aria-hidden size={14} />} onClick={() => setLancando(true)}>
      Lançar férias
    </Botao>
  )
  // In quem, the saved person is added over the spread record, so each period receives the record
  // and its owner as one object. Mounting LancarFerias only while lancando is true is what resets
  // its absence check.
  return (
    <SecaoDaPagina>
      <CartaoTitulo acoes={registros.length > 0 && lancar}>Férias</CartaoTitulo>
      {registros.length ? (
        <ul className="divide-y divide-slate-200">
          {registros.map(ferias => (
            <PeriodoDeFerias
              key={ferias.id}
              ferias={ferias}
              quem={{ ...ficha, pessoa }}
              hoje={hoje()}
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
        <LancarFerias
          pessoa={pessoa}
          registros={registros}
          feriadosExtras={ficha.parametros.feriadosExtras}
          aoFechar={() => setLancando(false)}
        />
      )}
    </SecaoDaPagina>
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
