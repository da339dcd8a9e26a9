/*
 * Places the settlement of a dismissal in the person's record. Someone who never started gets the
 * notice of what they hold and their benefit cards; an employee gets a section that opens the
 * settlement window; earlier contracts are listed below. Two local states open the same window,
 * one for the current contract and one for an earlier one.
 */
import { lazy, Suspense, useState } from 'react'
import { AvisoDoQueTemConsigo } from '@/cadastro/saida/AvisoDoQueTemConsigo'
import { nuncaEntrou } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehEmpregado } from '@/cadastro/vinculo'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { type Rescisao, situacaoDaContaDaRescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { ROTULOS_DOS_TIPOS_DE_DESLIGAMENTO } from '@/folha/rescisao/tiposDeDesligamento'
import { CartoesDeQuemNaoEntrou } from './BeneficiosNaSaida'
import { ContratosAnteriores } from './ContratosAnteriores'
import type { PropsDoAcerto } from './RescisaoModal'
import { useRescisaoDaPessoa } from './useRescisaoDaPessoa'

// A janela traz a conta inteira da folha: só se carrega quando alguém a abre.
const RescisaoModal = lazy(async () => ({ default: (await import('./RescisaoModal')).RescisaoModal }))

/**
 * Suspense has no fallback, so nothing is drawn in the window's place while its code loads.
 */
export const AcertoAberto = (props: PropsDoAcerto) => (
  <Suspense>
    <RescisaoModal {...props} />
  </Suspense>
)

/**
 * The reason, last day and net amount come from the saved confirmation and are not recalculated;
 * the account is mentioned only when there is one.
 */
function resumoDaConfirmacao(rescisao: Rescisao): string {
  const { origem, dtDeslig, termo } = rescisao
  const conta = situacaoDaContaDaRescisao(rescisao)
  return `Desligamento confirmado: ${ROTULOS_DOS_TIPOS_DE_DESLIGAMENTO[origem.calculo.motivo]}, último dia ${diaBr(dtDeslig)}, líquido de ${formatarCentavos(termo.liquidoCentavos)}${conta ? ` (conta ${conta.texto})` : ''}. O dia da saída só se muda pelo acerto.`
}

interface Props extends Pick<PropsDoAcerto, 'aoMudarOUltimoDia'> {
  func: Funcionario
  desligamento?: Dia
}

export function AcertoDaFicha({ func, ...resto }: Props) {
  const { pode, atual, todas } = useRescisaoDaPessoa(func)
  const [aberto, setAberto] = useState(false)
  // The day that identifies the earlier contract on view; empty means that window is closed.
  const [anterior, setAnterior] = useState<Dia>('')
  // The return stays after the hooks, which React needs called in the same order on every render.
  if (!pode) return null
  const semContrato = nuncaEntrou(func)
  // A person who started but is not an employee gets neither of the first two blocks, though
  // earlier contracts may still show. The window of an earlier contract does not receive resto, so
  // it has no aoMudarOUltimoDia and cannot send a new last day to the form.
  return (
    <>
      {semContrato && (
        <>
          <AvisoDoQueTemConsigo ficha={func} />
          <CartoesDeQuemNaoEntrou func={func} />
        </>
      )}
      {!semContrato && ehEmpregado(func) && (
        <SecaoDoFormulario
          id="acerto"
          titulo="Acerto de contas"
          descricao={
            atual ? resumoDaConfirmacao(atual) : 'Calcula e imprime o termo de rescisão. Nada muda até você confirmar.'
          }
        >
          <div>
            <Botao variante="secundario" onClick={() => setAberto(true)}>
              Abrir o acerto de contas
            </Botao>
          </div>
          {aberto && <AcertoAberto funcionarioId={func.id} aoFechar={() => setAberto(false)} {...resto} />}
        </SecaoDoFormulario>
      )}
      {!func.contratacaoCancelada && <ContratosAnteriores func={func} rescisoes={todas} aoVer={setAnterior} />}
      {anterior && (
        <AcertoAberto funcionarioId={func.id} doContratoAnterior={anterior} aoFechar={() => setAnterior('')} />
      )}
    </>
  )
}
