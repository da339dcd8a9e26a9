/*
 * Shows the form pieces working together, on the page and again inside a window. The two groups of
 * fields are components with their own state, so the copy on the page and the copy in the window
 * are independent. Two smaller forms demonstrate validation: the errors are computed from the
 * current state, and a failed check stops the save. No data leaves the browser; saving means a
 * timed wait or just a toast.
 */
import { useState } from 'react'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { CartoesDeOpcao } from '@/data/ui/formulario/CartoesDeOpcao'
import { DesdeQuando } from '@/data/ui/formulario/DesdeQuando'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import {
  BotaoAdicionar,
  BotaoRemover,
  CartaoDeLinha,
  LinhaDeMarcar,
  NotaDoFormulario,
} from '@/data/ui/formulario/linhas'
import { erroDoDesdeQuando, type RespostaDesdeQuando } from '@/data/ui/formulario/respostaDesdeQuando'
import { Selecao } from '@/data/ui/formulario/Selecao'
import {
  CAMPO_INTEIRO,
  GradeDoFormulario,
  LARGURA_ESTREITA,
  SecaoDoFormulario,
  SubsecaoDoFormulario,
} from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao, Cartao } from '@/data/ui/pagina/Cartao'

/**
 * Deliberately not in alphabetical order: the field that uses it asks for sorting with ordenar.
 */
const CARGOS = [
  'Vigilante',
  'Vigilante líder',
  'Porteiro',
  'Auxiliar de limpeza',
  'Encarregado de limpeza',
  'Recepcionista',
  'Bombeiro civil',
  'Supervisor de campo',
  'Jardineiro',
  'Copeira',
]

/**
 * Runs backwards, from 'Posto 5000' at i = 0 to 'Posto 1' at i = 4999, so the order promised in
 * the hint has to come from ordenar. Plain text order wouldn't be enough, as it puts 'Posto 10'
 * before 'Posto 2'. Built once at module level, so renders don't recreate 5,000 strings.
 */
const POSTOS = Array.from({ length: 5000 }, (_, i) => `Posto ${5000 - i}`)

/**
 * Used twice, on the page and in the window, each with separate state. Choices, dates and money
 * are controlled from here; name, CPF and note are not, so what is typed there never reaches this
 * component. The CPF error is fixed text and stays whatever is typed.
 */
function CamposDaPessoa() {
  const [cargo, setCargo] = useState('Porteiro')
  const [posto, setPosto] = useState('')
  // Dates travel as year-month-day text, and the month field further down as year-month, for
  // example '2026-03'.
  const [nascimento, setNascimento] = useState('1988-05-17')
  const [admissao, setAdmissao] = useState('')
  // Whole cents, not reais: 184_250 is R$ 1.842,50. Integers avoid the rounding errors of decimal
  // fractions.
  const [salario, setSalario] = useState(184_250)
  const [mes, setMes] = useState('2026-03')
  return (
    <GradeDoFormulario>
      <CampoForm label="Nome completo" required className={CAMPO_INTEIRO}>
        <CampoTexto defaultValue="Maria da Silva" autoComplete="off" />
      </CampoForm>
      <CampoForm label="CPF" required error="Este CPF já é de Antônia Ferreira.">
        <CampoTexto defaultValue="529.982.247-25" inputMode="numeric" />
      </CampoForm>
      <CampoForm label="Nascimento">
        <CampoData nascimento value={nascimento} aoMudar={setNascimento} />
      </CampoForm>
      <CampoForm label="Cargo" ajuda="O cargo decide o piso, os adicionais e os treinamentos que a pessoa precisa ter.">
        <Selecao ordenar value={cargo} vazio="Selecione" opcoes={CARGOS} aoEscolher={setCargo}>
          <option value="novo">+ Novo cargo</option>
        </Selecao>
      </CampoForm>
      <CampoForm label="Posto" hint="5.000 postos, em ordem.">
        <Selecao ordenar value={posto} vazio="Sem posto fixo" opcoes={POSTOS} aoEscolher={setPosto} />
      </CampoForm>
      <CampoForm label="Admissão" required hint="A carteira é assinada nesta data.">
        <CampoData value={admissao} aoMudar={setAdmissao} />
      </CampoForm>
      <CampoForm label="Salário">
        <CampoDinheiro valueCents={salario} aoMudar={setSalario} />
      </CampoForm>
      <CampoForm label="Vale a partir da folha de">
        <CampoMes valor={mes} aoMudar={setMes} />
      </CampoForm>
      <CampoForm label="Observação" className={CAMPO_INTEIRO}>
        <CaixaDeTexto placeholder="O que a equipe precisa saber" />
      </CampoForm>
    </GradeDoFormulario>
  )
}

function CamposDoVale() {
  // The numbers are identities, not positions: they are the React keys and what the remove button
  // filters by. A new line takes the highest number plus one, so [1, 2] gains 3. The 0 inside
  // Math.max covers the emptied list: the next number is 1, where Math.max with no arguments would
  // give -Infinity.
  const [linhas, setLinhas] = useState([1, 2])
  const [remoto, setRemoto] = useState(false)
  const [desconto, setDesconto] = useState(true)
  // Must equal the valor of one of the two option cards for that card to be the chosen one.
  const [entrega, setEntrega] = useState('cartao')
  return (
    <>
      {linhas.map(numero => (
        <CartaoDeLinha
          key={numero}
          titulo={numero === 1 ? 'Ônibus 409 — Saens Peña x Horto' : 'Metrô — linha 2'}
          resumo="Ida e volta, 22 dias"
          destaque={numero === 2 ? 'erro' : undefined}
          acoes={<BotaoRemover onClick={() => setLinhas(linhas.filter(outra => outra !== numero))} />}
        >
          <GradeDoFormulario minimo={LARGURA_ESTREITA}>
            <CampoForm label="Tarifa">
              <CampoDinheiro valueCents={numero === 1 ? 430 : 0} aoMudar={() => {}} />
            </CampoForm>
            <CampoForm label="Viagens por dia">
              <CampoTexto defaultValue="2" inputMode="numeric" className="text-right" />
            </CampoForm>
          </GradeDoFormulario>
          {numero === 2 && <AvisoEmLinha>Sem tarifa, esta condução não entra na compra.</AvisoEmLinha>}
        </CartaoDeLinha>
      ))}
      <BotaoAdicionar onClick={() => setLinhas([...linhas, Math.max(0, ...linhas) + 1])}>
        Adicionar condução
      </BotaoAdicionar>
      <SubsecaoDoFormulario titulo="Opções" descricao="Valem a partir da próxima compra.">
        <div>
          <LinhaDeMarcar checked={remoto} aoMudar={setRemoto} detalhe="Os dias em casa não contam na compra.">
            Trabalha em casa alguns dias
          </LinhaDeMarcar>
          <LinhaDeMarcar checked={desconto} aoMudar={setDesconto}>
            Descontar até 6% do salário
          </LinhaDeMarcar>
          <LinhaDeMarcar checked={false} disabled aoMudar={() => {}}>
            Cartão entregue (espera a primeira compra)
          </LinhaDeMarcar>
        </div>
        <CartoesDeOpcao
          rotulo="Como recebe"
          valor={entrega}
          aoMudar={setEntrega}
          opcoes={[
            { valor: 'cartao', titulo: 'No cartão', ajuda: 'A recarga entra no primeiro dia útil.' },
            { valor: 'conta', titulo: 'Na conta', ajuda: 'Junto com o adiantamento.' },
          ]}
        />
        <NotaDoFormulario>O pedido do mês fecha no dia 25.</NotaDoFormulario>
        <NotaDoFormulario tom="atencao">A tarifa do ônibus mudou em 01/02; confira o valor.</NotaDoFormulario>
        <NotaDoFormulario tom="erro">O metrô está sem tarifa.</NotaDoFormulario>
      </SubsecaoDoFormulario>
    </>
  )
}

/** Salvar vazio marca os três; salvando, o botão guarda o foco. */
function PedidoDeUniforme() {
  const { gravar, gravando } = useGravacao()
  // One object for the three fields, so each change spreads the current form first; without the
  // spread, editing one field would drop the other two.
  const [form, setForm] = useState({ peca: '', tamanho: '', para: '' })
  // Each entry is either false, meaning the field is fine, or the message to show. The function
  // reads the form of the current render. The item is trimmed, so typing only spaces still counts
  // as missing; size and date are picked values and are tested as they are.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    peca: !form.peca.trim() && 'Diga a peça.',
    tamanho: !form.tamanho && 'Escolha o tamanho.',
    para: !form.para && 'Informe para quando é.',
  }))
  async function salvar() {
    // A truthy result means something is missing, so the save ends before gravar is called and the
    // button never enters its saving state.
    if (cobrarErros()) return
    // The callback returns the success text, and the second argument names the action in words.
    // gravando, from the same hook, switches the button label and disables it.
    await gravar(async () => {
      // A wait of 1.5 s takes the place of a request, long enough to see the button change.
      await new Promise(resolve => setTimeout(resolve, 1500))
      return 'Pedido salvo.'
    }, 'salvar o pedido')
  }
  return (
    <Cartao>
      <CabecalhoDoCartao
        apoio="Salvar mostra o que falta, cada coisa no seu campo."
        acoes={
          <Botao disabled={gravando} onClick={salvar}>
            {gravando ? 'Salvando…' : 'Salvar'}
          </Botao>
        }
      >
        Pedido de uniforme
      </CabecalhoDoCartao>
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <CampoForm label="Peça" required error={erros.peca}>
          <CampoTexto value={form.peca} aoMudar={peca => setForm({ ...form, peca })} />
        </CampoForm>
        <CampoForm label="Tamanho" required error={erros.tamanho}>
          <Selecao
            value={form.tamanho}
            vazio="Selecione"
            opcoes={['P', 'M', 'G']}
            aoEscolher={tamanho => setForm({ ...form, tamanho })}
          />
        </CampoForm>
        <CampoForm label="Para quando" required error={erros.para}>
          <CampoData value={form.para} aoMudar={para => setForm({ ...form, para })} />
        </CampoForm>
      </GradeDoFormulario>
    </Cartao>
  )
}

/** O que mudou na ficha de quem já tem meses pagos. */
function MudancaComData() {
  const notify = useToast()
  // null means the question hasn't been answered yet. It is passed as it is to erroDoDesdeQuando,
  // which decides whether that is an error.
  const [periculosidade, setPericulosidade] = useState<RespostaDesdeQuando>(null)
  // The monthly variant also starts from a full date, the first day of the month: '2026-12-01' for
  // December 2026.
  const [vale, setVale] = useState<RespostaDesdeQuando>('2026-12-01')
  // Both answers go through the same check, and the keys here are the ones read back as
  // erros.periculosidade and erros.vale next to each question.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    periculosidade: erroDoDesdeQuando(periculosidade),
    vale: erroDoDesdeQuando(vale),
  }))
  // In the save button, || acts as the guard: notify runs only when cobrarErros returns something
  // falsy. It is the short form of the early return in the uniform form, possible because nothing
  // is awaited here.
  return (
    <Cartao>
      <CabecalhoDoCartao
        apoio="Mudou agora, ou estava errado? Uma se pergunta pelo dia, a outra pelo mês."
        acoes={<Botao onClick={() => cobrarErros() || notify('Mudanças salvas.')}>Salvar</Botao>}
      >
        Periculosidade e vale-transporte
      </CabecalhoDoCartao>
      <GradeDoFormulario>
        <DesdeQuando
          valor={periculosidade}
          aoMudar={setPericulosidade}
          valia="recebe periculosidade"
          error={erros.periculosidade}
        />
        <DesdeQuando porMes valor={vale} aoMudar={setVale} valia="R$ 6,00 por dia" error={erros.vale} />
      </GradeDoFormulario>
    </Cartao>
  )
}

/**
 * Puts the four forms on the page and mounts the window on request. The ids in secoes must match
 * those of the SecaoDoFormulario blocks inside the window: cadastro, transporte and contato. The
 * transport section is called 'vale' on the page and 'transporte' in the window, so the two copies
 * don't share an id while both are mounted.
 */
export function SecaoDoFormularioCompleto() {
  const notify = useToast()
  // The window exists only while this is true. Closing it unmounts its fields, so edits made there
  // are lost and the next opening starts from the sample values again.
  const [aberto, setAberto] = useState(false)
  return (
    <div className="grid items-start gap-4 xl:grid-cols-2">
      <Cartao>
        <CabecalhoDoCartao
          apoio="Como fica numa página."
          acoes={
            <Botao variante="secundario" onClick={() => setAberto(true)}>
              Abrir em janela
            </Botao>
          }
        >
          Cadastro
        </CabecalhoDoCartao>
        <CamposDaPessoa />
      </Cartao>
      <Cartao>
        <SecaoDoFormulario id="vale" titulo="Vale-transporte" descricao="Uma linha para cada condução.">
          <CamposDoVale />
        </SecaoDoFormulario>
      </Cartao>
      <PedidoDeUniforme />
      <MudancaComData />
      {aberto && (
        <FormularioEmJanela
          aoFechar={() => setAberto(false)}
          tipo="Ficha da pessoa"
          titulo="Maria da Silva"
          secoes={[
            { id: 'cadastro', titulo: 'Cadastro' },
            { id: 'transporte', titulo: 'Vale-transporte', alerta: true },
            { id: 'contato', titulo: 'Contato de emergência' },
          ]}
          rodape={
            <>
              <Botao variante="secundario" onClick={() => setAberto(false)}>
                Cancelar
              </Botao>
              <Botao
                onClick={() => {
                  // Nothing is collected from the fields: saving closes the window exactly as
                  // cancelling does, and the toast is the only difference.
                  setAberto(false)
                  notify('Ficha de Maria da Silva salva.')
                }}
              >
                Salvar
              </Botao>
            </>
          }
        >
          <SecaoDoFormulario id="cadastro" titulo="Cadastro" descricao="O que vai para a carteira e para o eSocial.">
            <CamposDaPessoa />
          </SecaoDoFormulario>
          <SecaoDoFormulario id="transporte" titulo="Vale-transporte">
            <CamposDoVale />
          </SecaoDoFormulario>
          <SecaoDoFormulario id="contato" titulo="Contato de emergência">
            <GradeDoFormulario>
              <CampoForm label="Nome">
                <CampoTexto defaultValue="José da Silva" />
              </CampoForm>
              <CampoForm label="Telefone">
                <CampoTexto type="tel" defaultValue="(21) 99876-5432" />
              </CampoForm>
            </GradeDoFormulario>
          </SecaoDoFormulario>
        </FormularioEmJanela>
      )}
    </div>
  )
}
