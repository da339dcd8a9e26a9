/*
 * Collects and saves one cash movement, or the opening when the box isn't open yet. A single form
 * object serves all the types; the chosen type decides which fields and notices are drawn.
 * errosDoMovimento checks the entry before gravarMovimentoDeCaixa is called, and the texts that
 * come back are shown to the user. The payment and receipt notices get the form's values as they
 * change, so they can react while the user types.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { useAuth } from '@/sessao/contexto'
import { SeletorDeConta } from '../contas/SeletorDeConta'
import { type ContaFinanceira, ehCaixa } from '../contas/tipos'
import { useContas } from '../contas/useContas'
import { AvisoDaTransferencia } from '../entreEmpresas/AvisoEntreEmpresas'
import { AvisoDeContaPorPagar } from './AvisoDeContaPorPagar'
import { AvisoDeFaturaPorReceber } from './AvisoDeFaturaPorReceber'
import { CamposDoPagamento } from './CamposDoPagamento'
import { errosDoMovimento } from './movimento'
import type { MovimentoDeCaixa } from './tipos'
import { type CaixaLido, gravarMovimentoDeCaixa } from './useCaixa'

/**
 * Doubles as the option list and as the source of the Tipo union, so a new key here is at once
 * selectable and valid for doTipo. Abertura is labelled as a reopening because the list is drawn
 * only while the box is open.
 */
const TIPOS = {
  pagamento: 'Pagamento',
  recebimento: 'Recebimento',
  suprimento: 'Suprimento (vem do banco)',
  sangria: 'Sangria (vai para o banco)',
  acerto: 'Acerto',
  abertura: 'Reabertura',
}

type Tipo = keyof typeof TIPOS

interface Props extends CaixaLido {
  caixa: ContaFinanceira
  /**
   * The window displays this day and saves the movement under it, but offers no field to change
   * it.
   */
  dia: Dia
  aoFechar: () => void
}

/** O que é só de um tipo de movimento não passa para outro. */
const doTipo = (tipo: Tipo) => ({
  tipo,
  sentido: undefined as MovimentoDeCaixa['sentido'],
  contraContaId: '',
  categoriaId: '',
  postoId: '',
  centroCustoId: '',
  confirmouEntreEmpresas: false,
})

export function JanelaDoMovimento({ caixa, dia, estado, aoFechar }: Props) {
  const { ator } = useAuth()
  const notificar = useToast()
  // Cash accounts are left out, so a sangria or suprimento can name only a non-cash account as its
  // other side.
  const bancos = useContas().ativas.filter(conta => !ehCaixa(conta))
  // Made once per window, so pressing Registrar again after a refusal repeats the same key.
  const [chave] = useState(novoId)
  // A closed box starts as abertura and gets no type list, so it can only be opened. Amount,
  // holder and reason lie outside doTipo and survive a change of type.
  const [form, setForm] = useState({
    ...doTipo(estado.aberto ? 'pagamento' : 'abertura'),
    valorCentavos: 0,
    responsavel: ator?.nome ?? '',
    motivo: '',
  })
  // Merges over the form of the current render. Choosing another account also resets the
  // confirmation, which was given for the previous pair of accounts.
  const mudar = (campos: Partial<typeof form>) => setForm({ ...form, ...campos })
  // Undefined while no account is chosen. Its presence drops the required mark on the reason and
  // brings up the transfer notice.
  const banco = bancos.find(({ id }) => id === form.contraContaId)
  const ehSangria = form.tipo === 'sangria'

  // The confirmation is kept out of the movement and travels as its own argument. The local check
  // therefore can't see it, and a missing one doesn't stop the form before the save call.
  const { confirmouEntreEmpresas, ...entrada } = form
  const { erros, cobrarErros } = useErrosDoFormulario(() =>
    errosDoMovimento({ entrada, saldoAtualCentavos: estado.saldoCentavos, caixaAberto: estado.aberto }),
  )

  async function lancar() {
    if (cobrarErros()) return
    const { texto, avisos } = await gravarMovimentoDeCaixa({
      chave,
      contaId: caixa.id,
      movimento: { ...entrada, dia },
      confirmouEntreEmpresas,
    })
    // The save has already returned normally here, so these notices use the error style without
    // meaning that the movement failed.
    for (const aviso of avisos) notificar(aviso, 'error')
    return texto
  }

  return (
    <JanelaDeAcao
      size="lg"
      title={estado.aberto ? 'Lançar movimento' : 'Abrir o caixa'}
      subtitulo={`${caixa.apelido}, em ${diaBr(dia)}`}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Registrar', oQueSeFazia: 'o movimento', fazer: lancar }}
    >
      <GradeDoFormulario>
        {estado.aberto && (
          <CampoForm label="Movimento">
            <Selecao value={form.tipo} ordenar={false} aoEscolher={valor => mudar(doTipo(valor))} opcoes={TIPOS} />
          </CampoForm>
        )}
        <CampoForm
          label={form.tipo === 'abertura' ? 'Quanto há na gaveta' : 'Valor'}
          required
          error={erros.valorCentavos}
        >
          <CampoDinheiro valueCents={form.valorCentavos} aoMudar={valorCentavos => mudar({ valorCentavos })} />
        </CampoForm>
        {form.tipo === 'pagamento' && <CamposDoPagamento valor={form} erros={erros} mudar={mudar} />}
        {form.tipo === 'acerto' && (
          <CampoForm label="Sobra ou falta" required error={erros.sentido}>
            <Selecao
              value={form.sentido ?? ''}
              aoEscolher={valor => mudar({ sentido: (valor || undefined) as typeof form.sentido })}
              vazio="Escolha"
              opcoes={{ sobra: 'Sobra: há mais na gaveta', falta: 'Falta: há menos na gaveta' }}
            />
          </CampoForm>
        )}
        {(ehSangria || form.tipo === 'suprimento') && (
          <CampoForm label={ehSangria ? 'Conta de destino' : 'Conta de origem'}>
            <SeletorDeConta
              contas={bancos}
              value={form.contraContaId}
              vazio="Nenhuma (diga no motivo)"
              aoMudar={contraContaId => mudar({ contraContaId, confirmouEntreEmpresas: false })}
            />
          </CampoForm>
        )}
        <CampoForm label="Quem está com o dinheiro" required error={erros.responsavel}>
          <CampoTexto value={form.responsavel} maxLength={120} aoMudar={responsavel => mudar({ responsavel })} />
        </CampoForm>
        <CampoForm label="Motivo" required={estado.aberto && !banco} error={erros.motivo}>
          <CampoTexto value={form.motivo} maxLength={500} aoMudar={motivo => mudar({ motivo })} />
        </CampoForm>
      </GradeDoFormulario>
      {form.tipo === 'pagamento' && (
        <AvisoDeContaPorPagar
          caixaId={caixa.id}
          dia={dia}
          valorCentavos={form.valorCentavos}
          motivo={form.motivo}
          categoriaId={form.categoriaId}
        />
      )}
      {form.tipo === 'recebimento' && (
        <AvisoDeFaturaPorReceber dia={dia} valorCentavos={form.valorCentavos} motivo={form.motivo} />
      )}
      {banco && (
        <AvisoDaTransferencia
          origem={ehSangria ? caixa : banco}
          destino={ehSangria ? banco : caixa}
          confirmado={form.confirmouEntreEmpresas}
          aoConfirmar={confirmouEntreEmpresas => mudar({ confirmouEntreEmpresas })}
        />
      )}
    </JanelaDeAcao>
  )
}
