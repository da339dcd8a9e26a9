/*
 * Records a bank line as a transfer between the statement's account and another one the user
 * picks. The sign of the amount decides which is origin and which is destination; that pair goes
 * to a verdict, which sets the wording, the button label and whether confirming is possible. If
 * the same transfer is already recorded, the existing record goes along to the action, so the line
 * is linked to it.
 */
import { useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { type ContaFinanceira, ehCaixa } from '../../contas/tipos'
import { useContas } from '../../contas/useContas'
import { AvisoDaTransferencia } from '../../entreEmpresas/AvisoEntreEmpresas'
import { veredictoDaTransferencia } from '../../entreEmpresas/veredictoDaTransferencia'
import type { PropsDaLinha, PropsDoFormulario } from './bancada'
import { BotoesDaOpcao } from './pecas'
import { transferenciaJaLancada } from './transferenciaJaLancada'

/**
 * Searches the loaded transfers for one that matches this line between the two accounts. The
 * result serves twice: to decide which cash accounts are offered, and to tell whether confirming
 * will link or create.
 */
const jaLancadaCom = ({ linha, bancada: { trabalho, dados } }: PropsDaLinha, outra: ContaFinanceira) =>
  transferenciaJaLancada(linha, trabalho.conta?.id ?? '', outra.id, dados.transferencias, {
    feriadosExtras: dados.dp.feriadosExtras,
  })

/** A conta que já registrou esta transferência, ou a que a descrição do banco cita. */
export const outraContaProvavel = ({ linha }: PropsDaLinha): ContaFinanceira | null => linha.contaCitada

const EFEITO = {
  entreEmpresas:
    'Não vira receita nem despesa da operação; aparece no DFC e no extrato das duas contas, marcado como empréstimo entre empresas.',
  naMesma:
    'É dinheiro dentro da mesma empresa: não vira receita nem despesa; aparece no DFC como transferência e no extrato das duas contas.',
}

export function FormularioDeTransferencia(props: PropsDoFormulario & { conta: ContaFinanceira }) {
  const { linha, bancada, conta, aoCancelar } = props
  const { trabalho, dados, acoes } = bancada
  // The account cited by the line is only a starting choice. If it is not among outras, outra
  // stays undefined and the button remains disabled.
  const [outraId, setOutraId] = useState(() => outraContaProvavel(props)?.id ?? '')
  const [confirmado, setConfirmado] = useState(false)
  const { ativas } = useContas()
  // O saldo de um caixa sai dos movimentos dele: só se liga o que lá já se lançou.
  const caixas = ativas.filter(outra => ehCaixa(outra) && jaLancadaCom(props, outra))
  const outras = [...trabalho.contas.filter(({ id }) => id !== conta.id), ...caixas]
  // The hooks have all run by this point, so returning early does not change their order between
  // renders.
  if (!outras.length)
    return (
      <NotaDoFormulario>A empresa só tem esta conta cadastrada — cadastre a outra em Contas & Saldos.</NotaDoFormulario>
    )

  // A line of -15000 centavos makes conta the origin and asks where the money went; a positive one
  // makes conta the destination. The note shows the absolute value either way.
  const saiu = linha.valorCentavos < 0
  const pergunta = saiu ? 'Para qual conta o dinheiro foi?' : 'De qual conta o dinheiro veio?'
  const outra = outras.find(({ id }) => id === outraId)
  const jaLancada = outra ? jaLancadaCom(props, outra) : null
  const pontas = outra && {
    ...(saiu ? { origem: conta, destino: outra } : { origem: outra, destino: conta }),
    ligandoExistente: !!jaLancada,
  }
  const politica = dados.dp.transferenciaEntreEmpresas
  const veredicto = pontas && veredictoDaTransferencia({ ...pontas, politica, confirmou: confirmado })
  // Any answer other than 'mesma-empresa' gets the loan wording, even when the verdict does not
  // allow confirming.
  const entreEmpresas = !!veredicto && veredicto.resposta !== 'mesma-empresa'

  return (
    <>
      <Selecao
        aria-label={pergunta}
        value={outraId}
        aoEscolher={valor => {
          setOutraId(valor)
          // A confirmation applies to one pair of accounts. Without this reset, agreeing to one
          // transfer would carry over to the next account chosen.
          setConfirmado(false)
        }}
        vazio={pergunta}
        opcoes={outras.map(({ id, apelido, banco }) => ({ id, nome: banco ? `${apelido} · ${banco}` : apelido }))}
      />
      {pontas && (
        <>
          <NotaDoFormulario>
            Ao confirmar: {formatarCentavos(Math.abs(linha.valorCentavos))} saem de {pontas.origem.apelido} e entram em{' '}
            {pontas.destino.apelido} em {diaBr(linha.data)}. {entreEmpresas ? EFEITO.entreEmpresas : EFEITO.naMesma} Os
            saldos não mudam (vêm do banco).{' '}
            {jaLancada && (
              <b>
                A mesma transferência já foi lançada {ehCaixa(outra) ? 'em' : 'pelo extrato de'} {outra.apelido} em{' '}
                {diaBr(jaLancada.registro.em)} — esta linha será LIGADA a ela, sem duplicar.
              </b>
            )}
          </NotaDoFormulario>
          <AvisoDaTransferencia {...pontas} compacto confirmado={confirmado} aoConfirmar={setConfirmado} />
        </>
      )}
      <BotoesDaOpcao
        rotulo={entreEmpresas ? 'Registrar empréstimo entre empresas' : 'Registrar transferência'}
        ocupado={!!trabalho.ocupado}
        desabilitado={!veredicto?.ok}
        aoConfirmar={() => outra && acoes.registrarTransferenciaDaLinha(linha, outra, jaLancada, confirmado)}
        aoCancelar={aoCancelar}
      />
    </>
  )
}
