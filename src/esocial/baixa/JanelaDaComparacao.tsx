/*
 * Puts one person's ficha beside what the government returned and saves the chosen government
 * values to the ficha. Events found by CPF are folded into one portrait by `retratoNoGoverno`, and
 * `compararComOGoverno` turns portrait and ficha into rows, of which only the differing ones reach
 * the table. The ticks live in `useMarcados`: the table sets them and the footer button reads them
 * back as field names. On saving, `dadosParaAFicha` checks those names again before `updateItem`
 * writes.
 */
import { agoraEmISO } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { updateItem } from '@/data/gravacao/itens'
import { useDoc } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCpf } from '@/data/texto/documento'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Janela } from '@/data/ui/janelas/Janela'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { compararComOGoverno, dadosParaAFicha, type LinhaDaComparacao, valorParaComparar } from './comparacao'
import { retratoNoGoverno } from './retratoNoGoverno'
import type { PessoaDaBaixa } from './tipos'
import { useEventosBaixados } from './useEventosBaixados'

interface PropsDaTabela {
  linhas: readonly LinhaDaComparacao[]
  /**
   * Left out when nothing may be saved, and then every label is plain text with no checkbox.
   */
  marca?: ReturnType<typeof useMarcados>['marca']
}

/**
 * Expects rows already filtered to the differing ones. A row gets a checkbox only if it is
 * `aplicavel`, so a difference that must be changed on the ficha itself is shown but can't be
 * ticked.
 */
const Diferencas = ({ linhas, marca }: PropsDaTabela) => (
  <table className="w-full table-fixed text-left text-sm break-words">
    <thead className="text-xs text-slate-600">
      <tr className="*:pb-1 *:font-medium">
        <th>Campo</th>
        <th>Na ficha</th>
        <th>No governo</th>
      </tr>
    </thead>
    <tbody className="divide-y divide-slate-100">
      {linhas.map(({ campo, rotulo, tipo, naFicha, noGoverno, aplicavel }) => (
        <tr key={campo} className="*:py-1.5 *:pr-2">
          <td>{aplicavel && marca ? <LinhaDeMarcar {...marca(campo)}>{rotulo}</LinhaDeMarcar> : rotulo}</td>
          <td className="text-slate-600">{valorParaComparar(naFicha, tipo)}</td>
          <td className="text-slate-900">{valorParaComparar(noGoverno, tipo)}</td>
        </tr>
      ))}
    </tbody>
  </table>
)

interface Props {
  pessoa: PessoaDaBaixa
  podeGravar: boolean
  aoFechar: () => void
}

export function JanelaDaComparacao({ pessoa, podeGravar, aoFechar }: Props) {
  const { ator } = useAuth()
  const { gravar, gravando } = useGravacao()
  const { ids, marca } = useMarcados()
  const eventos = useEventosBaixados(pessoa.empresaId, 'cpf', pessoa.cpf)
  const { data: ficha, carregando, erro } = useDoc('funcionarios', pessoa.funcionarioId)
  // Null when the events hold neither an admission nor a payroll for this CPF; the window then
  // shows the empty message instead of a table.
  const retrato = retratoNoGoverno(pessoa.cpf, eventos.data)
  // With no ficha, an empty one stands in so that the government side can still be read. It never
  // gets saved, since both the checkboxes and the button require the real ficha.
  const linhas = retrato ? compararComOGoverno(ficha ?? { id: '', nome: '' }, retrato) : []
  const diferentes = linhas.filter(({ igual }) => !igual)
  // Warns that the portrait may be behind: there are still windows in the person's list, or some
  // event is known but its content was not read.
  const emParte = pessoa.janelas.length > 0 || eventos.data.some(e => ['listado', 'indisponivel'].includes(e.situacao))

  // The `!` on ficha and portrait hold because the button that calls this is drawn only when both
  // exist.
  const gravarNaFicha = () =>
    gravar(async () => {
      const { dados, campos } = dadosParaAFicha(ficha!, retrato!, [...ids], ator ?? {}, agoraEmISO())
      // Ticked fields may all be dropped by `dadosParaAFicha`, and then nothing is written. The
      // window closes only after the write has finished, so a failed write leaves it open with the
      // ticks in place.
      if (campos.length) await updateItem('funcionarios', ficha!.id, dados)
      aoFechar()
      return `${pluralizar(campos.length, 'campo gravado', 'campos gravados')} na ficha.`
    }, 'gravar na ficha')

  // Disabled while saving too, so a second click can't send the same write twice.
  const rodape = podeGravar && ficha && retrato && (
    <Botao disabled={!ids.size || gravando} onClick={gravarNaFicha}>
      Gravar os marcados na ficha
    </Botao>
  )
  // The payroll part is missing when the portrait has none, and `filter(Boolean)` drops it below
  // so that no loose separator is left.
  const subtitulo = [
    formatarCpf(pessoa.cpf),
    retrato?.ultimaFolha && `última folha: ${mesBr(retrato.ultimaFolha.perApur)}`,
  ]
  return (
    <Janela
      open
      aoFechar={aoFechar}
      title={pessoa.nome ?? retrato?.trabalhador.nome ?? 'Sem ficha no sistema'}
      subtitulo={subtitulo.filter(Boolean).join(' · ')}
      footer={rodape}
    >
      {eventos.erro && <ErroComTentar mensagem="Não foi possível ler o que veio do governo." />}
      {erro && <ErroComTentar mensagem="Não foi possível ler a ficha desta pessoa." />}
      {(eventos.carregando || carregando) && <Esqueleto linhas={6} />}
      {!eventos.carregando && !carregando && !eventos.erro && !erro && (
        <div className="flex flex-col gap-3">
          {emParte && (
            <Aviso>Nem tudo desta pessoa foi lido: o governo pode ter mudanças mais novas do que estas.</Aviso>
          )}
          {retrato ? (
            <>
              <Diferencas linhas={diferentes} marca={ficha && podeGravar ? marca : undefined} />
              <p className="text-xs text-slate-600">
                Os outros {linhas.length - diferentes.length} campos são iguais. Admissão, cargo, salário e saída mexem
                no pagamento: mudam na própria ficha.
              </p>
            </>
          ) : (
            <MensagemVazia message="Nenhuma admissão nem folha desta pessoa veio do governo." />
          )}
        </div>
      )}
    </Janela>
  )
}
