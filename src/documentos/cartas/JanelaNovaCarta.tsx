/*
 * Form window that issues a new letter of introduction for one employee. The draft starts from the
 * person's lotacao and its posto; recipient data is computed on each render from posto and client,
 * with typed text laid over it. On emission the form is validated, then the starting number if
 * this is the first letter, and only then does emitirCarta run. The carta it returns feeds the
 * printed paper. The read of the numbering book decides whether a starting number is asked for and
 * whether the main button is enabled.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useState } from 'react'
import { empresaNoDia } from '@/cadastro/contrato/empresaDeOrigem'
import { postosAtivos } from '@/cadastro/organizacao/situacaoDoPosto'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import { naData } from '@/data/passado/passado'
import { soDigitos } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { emitirCarta, fraseDaEmissao } from './emitirCarta'
import { enderecoEmUmaLinha } from './enderecoEmUmaLinha'
import { aoTrocarDePosto, horarioNoPosto } from './horarioNoPosto'
import { LIMITES_DA_CARTA, MAIOR_NUMERO_INICIAL, motivosDaCarta, numeroDaCarta } from './motivosDaCarta'
import { papelDaCarta } from './papelDaCarta'
import { useMarcaDaCarta } from './useMarcaDaCarta'
import { diaDaCarta, type FormularioDaCarta, validarCarta } from './validarCarta'

interface Props {
  funcionario: Funcionario
  /**
   * Only seeds the first draft; lotacoes is consulted again when another posto is chosen.
   */
  lotacao: Lotacao | undefined
  /** Todas as da pessoa. */
  lotacoes: readonly Lotacao[]
  postos: readonly Posto[]
  empresas: readonly Empresa[]
  aoFechar: () => void
}

type Destinatario = FormularioDaCarta['destinatario']

/**
 * The form as it is being typed. destinatario is narrowed to the overrides, and emitir takes the
 * extra fields out again before building a FormularioDaCarta.
 */
interface Rascunho extends Omit<FormularioDaCarta, 'destinatario'> {
  postoId: string
  /** O que se escreveu por cima do que vem do posto e do cliente. */
  destinatario: Partial<Destinatario>
  /**
   * Kept as text so that empty, which starts the book at 1, differs from a typed 0, which is
   * refused.
   */
  numeroInicial: string
  /**
   * Cleared whenever the starting number is edited, so a confirmation always belongs to the number
   * on screen.
   */
  confirmouNumero: boolean
  duasVias: boolean
}

/**
 * The posto of lotacao is taken just when it is in postos, which also proves that lotacao exists
 * and makes the ! hold. Without a match the window opens with postoId '' and an empty city, still
 * with today as both letter date and start.
 */
const rascunhoNovo = ({ lotacao, lotacoes, postos }: Props): Rascunho => ({
  postoId: postos.some(({ id }) => id === lotacao?.postoId) ? lotacao!.postoId : '',
  data: hoje(),
  local: postos.find(({ id }) => id === lotacao?.postoId)?.endereco?.municipio ?? '',
  motivo: '',
  motivoOutro: '',
  inicio: hoje(),
  fim: '',
  ...horarioNoPosto(lotacoes, lotacao?.postoId ?? ''),
  observacao: '',
  destinatario: {},
  mascararCpf: true,
  numeroInicial: '',
  confirmouNumero: false,
  duasVias: true,
})

/**
 * These ids are repeated on the SecaoDoFormulario blocks below and must change together with them.
 */
const SECOES = [
  { id: 'posto', titulo: 'O posto' },
  { id: 'trabalho', titulo: 'O trabalho' },
  { id: 'carta', titulo: 'A carta' },
]

export function JanelaNovaCarta(props: Props) {
  const { funcionario, lotacoes, postos, empresas, aoFechar } = props
  const { ator } = useAuth()
  const notify = useToast()
  const marcaDaCarta = useMarcaDaCarta(empresas)
  const { form, mudar: trocar, alterado } = useRascunho(() => rascunhoNovo(props))
  // novoId runs on the first render and the value stays through later ones, so trying again after
  // a failure sends the same chave to emitirCarta.
  const [chave] = useState(novoId)
  const [problemas, setProblemas] = useState<readonly string[]>([])
  const { gravar, gravando } = useGravacao({
    frase: fraseDaEmissao,
    // Save errors share the footer list with validation problems; an empty frase clears it.
    mostrarErro: frase => setProblemas(frase ? [frase] : []),
  })
  const dia = diaDaCarta(form)
  const escolhido = postos.find(({ id }) => id === form.postoId)
  // The posto goes through naData with the letter's day, so changing the date can also change the
  // name, address and client offered below.
  const posto = escolhido && naData(escolhido, dia)
  // Until a posto with clienteId is chosen there is no document to read; semColecao and '' stand
  // in so that the hook still runs.
  const { data: cliente } = useDoc(posto?.clienteId ? 'clientes' : semColecao, posto?.clienteId ?? '')
  // While this read is pending, or has failed without a contador, there is neither a next number
  // nor proof of a first letter, and the Emitir button stays disabled.
  const livro = useDoc('cartas_apresentacao_numeracao', 'atual')
  const { data: contador } = livro
  /** Só se sabe que é a primeira carta depois de ler o livro. */
  const ehAPrimeira = !contador && !livro.carregando && !livro.erro
  // The company also follows the letter's day, not today; with no match, validarCarta receives
  // undefined.
  const empresa = empresas.find(({ id }) => id === empresaNoDia(funcionario, dia))
  // Merges only the top level over the current draft. destinatario is replaced whole, which is why
  // campoDoDestinatario spreads the earlier overrides itself.
  const mudar = (mudanca: Partial<Rascunho>) => trocar(antes => ({ ...antes, ...mudanca }))

  // Typed text wins because it is spread last. A field cleared by hand stores '' and stays empty
  // instead of returning to the client's value; choosing another posto resets the overrides to {},
  // and the defaults show again.
  const destinatario: Destinatario = {
    nome: cliente?.nome ?? '',
    posto: posto?.nome ?? '',
    endereco: enderecoEmUmaLinha(posto?.endereco),
    aosCuidados: cliente?.contatoNome ?? '',
    ...form.destinatario,
  }
  // Displays the merged value but writes only to the overrides, so untouched fields keep following
  // the posto and the client.
  const campoDoDestinatario = (campo: keyof Destinatario, rotulo: string, required = false) => (
    <CampoForm label={rotulo} required={required}>
      <CampoTexto
        maxLength={campo === 'endereco' ? LIMITES_DA_CARTA.endereco : LIMITES_DA_CARTA.nome}
        value={destinatario[campo]}
        aoMudar={texto => mudar({ destinatario: { ...form.destinatario, [campo]: texto } })}
      />
    </CampoForm>
  )

  // Concerns the first letter alone: once there is a contador, the list is empty.
  function problemasDoNumero(): string[] {
    if (contador) return []
    const numero = Number(form.numeroInicial)
    // Number('') is 0, so the text is tested before the range: an empty field passes and means 1,
    // while a typed 0 is refused.
    if (form.numeroInicial && !(numero >= 1 && numero <= MAIOR_NUMERO_INICIAL))
      return [`O número inicial tem de ser um número inteiro de 1 a ${MAIOR_NUMERO_INICIAL}.`]
    return form.confirmouNumero
      ? []
      : ['Confirme o número da primeira carta — depois dela a numeração não volta atrás.']
  }

  async function emitir() {
    // postoId, the starting number and duasVias are used separately below. confirmouNumero is
    // dropped, since it only gates emission on the screen.
    const { postoId, numeroInicial, confirmouNumero: _, duasVias, ...escrito } = form
    const completo: FormularioDaCarta = { ...escrito, destinatario }
    const { problemas: faltam, retrato } = validarCarta(completo, { funcionario, posto, cliente, empresa })
    // The number is looked at just when validarCarta gives no problemas, so the form's own
    // problems are shown first.
    const impedem = faltam ?? problemasDoNumero()
    setProblemas(impedem)
    // Nothing has been opened or saved up to here, so leaving has no effect beyond the problem
    // list.
    if (impedem.length || !retrato || !ator) return
    // Aberta ainda no clique: depois da espera, o navegador a bloquearia.
    const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
    // Separates a failed save from a letter that was issued but had trouble opening: it turns true
    // only after abrirPapel has returned.
    let mostrada = false
    const feito = await gravar(async () => {
      // numeroInicial is sent only with no contador and some digits typed; otherwise a falsy value
      // is spread and the key is absent.
      const carta = await emitirCarta(
        {
          chave,
          funcionarioId: funcionario.id,
          postoId,
          form: completo,
          ...(!contador && numeroInicial && { numeroInicial: Number(numeroInicial) }),
        },
        retrato,
        { uid: ator.uid, nome: ator.nome },
      )
      const dita = `Carta nº ${numeroDaCarta(carta.numero)} emitida.`
      // Built from the returned carta, not from the form, because the number is known only after
      // emission.
      const papel = papelDaCarta(carta, { marca: marcaDaCarta(carta), vias: duasVias })
      const problema = abrirPapel(papel, 'a carta', janela)
      mostrada = true
      if (!problema) return dita
      // The letter already exists here, so a printing problem is reported together with its number
      // instead of being thrown, which would make it look as if the emission had failed.
      notify(`${dita} ${problema}`, 'error')
      return ''
    })
    // The form closes on a truthy result. Otherwise the tab opened earlier is closed only if
    // abrirPapel was never reached; when printing uses the same screen, janela is null and ?.
    // skips it.
    if (feito) aoFechar()
    else if (!mostrada) janela?.close()
  }

  return (
    <FormularioEmJanela
      aoFechar={aoFechar}
      alterada={alterado}
      tipo="Nova carta de apresentação"
      titulo={funcionario.nome}
      secoes={SECOES}
      rodape={
        problemas.length > 0 && (
          <Aviso gravidade="impede" papel="alert" className="max-h-32 basis-full overflow-y-auto">
            {problemas.map(problema => (
              <p key={problema}>{problema}</p>
            ))}
          </Aviso>
        )
      }
      principal={{
        rotulo: 'Emitir',
        fazendo: 'Emitindo…',
        gravando,
        disabled: !contador && !ehAPrimeira,
        aoClicar: emitir,
      }}
    >
      <SecaoDoFormulario id="posto" titulo="O posto">
        <GradeDoFormulario>
          <CampoForm label="Posto" required>
            <Selecao
              value={form.postoId}
              vazio="Escolha"
              opcoes={postosAtivos(postos, form.postoId)}
              ordenar
              buscar
              aoEscolher={postoId =>
                mudar({
                  postoId,
                  ...aoTrocarDePosto(form, lotacoes, postoId),
                  destinatario: {},
                  local: postos.find(({ id }) => id === postoId)?.endereco?.municipio ?? form.local,
                })
              }
            />
          </CampoForm>
          {campoDoDestinatario('nome', 'Cliente', true)}
          {campoDoDestinatario('posto', 'Posto, como sai no papel')}
          {campoDoDestinatario('endereco', 'Endereço')}
          {campoDoDestinatario('aosCuidados', 'Aos cuidados de')}
        </GradeDoFormulario>
      </SecaoDoFormulario>
      <SecaoDoFormulario id="trabalho" titulo="O trabalho">
        <GradeDoFormulario>
          <CampoForm label="Motivo" required>
            <Selecao
              value={form.motivo}
              vazio="Escolha"
              opcoes={motivosDaCarta}
              aoEscolher={motivo => mudar({ motivo })}
            />
          </CampoForm>
          {form.motivo === 'outro' && (
            <CampoForm label="Qual motivo" required>
              <CampoTexto
                maxLength={LIMITES_DA_CARTA.motivoOutro}
                value={form.motivoOutro}
                aoMudar={motivoOutro => mudar({ motivoOutro })}
              />
            </CampoForm>
          )}
          <CampoForm label="A partir de" required>
            <CampoData value={form.inicio} aoMudar={inicio => mudar({ inicio })} />
          </CampoForm>
          <CampoForm label="Até" hint="Vazio, se fica no posto.">
            <CampoData value={form.fim} aoMudar={fim => mudar({ fim })} />
          </CampoForm>
          <CampoForm label="Horário" required>
            <CampoTexto
              maxLength={LIMITES_DA_CARTA.horario}
              placeholder="07:00 às 19:00"
              value={form.horario}
              aoMudar={horario => mudar({ horario })}
            />
          </CampoForm>
          <CampoForm label="Escala">
            <CampoTexto maxLength={LIMITES_DA_CARTA.escala} value={form.escala} aoMudar={escala => mudar({ escala })} />
          </CampoForm>
          <CampoForm label="Observação" className={CAMPO_INTEIRO}>
            <CaixaDeTexto
              maxLength={LIMITES_DA_CARTA.observacao}
              value={form.observacao}
              aoMudar={observacao => mudar({ observacao })}
            />
          </CampoForm>
        </GradeDoFormulario>
      </SecaoDoFormulario>
      <SecaoDoFormulario id="carta" titulo="A carta">
        <GradeDoFormulario>
          <CampoForm label="Data" required>
            <CampoData value={form.data} aoMudar={data => mudar({ data })} />
          </CampoForm>
          <CampoForm label="Cidade">
            <CampoTexto maxLength={LIMITES_DA_CARTA.local} value={form.local} aoMudar={local => mudar({ local })} />
          </CampoForm>
          {ehAPrimeira && (
            <CampoForm label="Número da primeira carta" hint="Vazio, começa em 1.">
              <CampoTexto
                inputMode="numeric"
                maxLength={9}
                value={form.numeroInicial}
                aoMudar={texto => mudar({ numeroInicial: soDigitos(texto), confirmouNumero: false })}
              />
            </CampoForm>
          )}
        </GradeDoFormulario>
        {ehAPrimeira && (
          <LinhaDeMarcar checked={form.confirmouNumero} aoMudar={confirmouNumero => mudar({ confirmouNumero })}>
            A primeira carta sai com o número {numeroDaCarta(Number(form.numeroInicial) || 1)}
          </LinhaDeMarcar>
        )}
        <LinhaDeMarcar checked={form.mascararCpf} aoMudar={mascararCpf => mudar({ mascararCpf })}>
          Esconder parte do CPF
        </LinhaDeMarcar>
        <LinhaDeMarcar checked={form.duasVias} aoMudar={duasVias => mudar({ duasVias })}>
          Imprimir duas vias
        </LinhaDeMarcar>
        {livro.erro && !contador && <ErroComTentar mensagem={mensagemDeErro(livro.erro, 'ler o número das cartas')} />}
        {contador && (
          <NotaDoFormulario>O próximo número do livro é {numeroDaCarta(contador.ultimo + 1)}.</NotaDoFormulario>
        )}
      </SecaoDoFormulario>
    </FormularioEmJanela>
  )
}
