/*
 * Lets the user correct what a linked invoice charges in the contract's month. The screen compares
 * the choice held in state with what oQueCobra reads from the invoice, and shows the button only
 * when they differ. Saving goes through acaoDaFatura, and its text returns through gravar.
 */
import { useState } from 'react'
import { faturaCancelada, faturaPrevista } from '@/data/empresa/faturas'
import { useCollection } from '@/data/leituras/ganchos'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErroDaFatura } from '@/sessao/erros/frases'
import { motivoBasta } from '../../aprovar/alcadaDoFaturamento'
import { contratosAteOEncerramento } from '../../contratos/contratoSituacao'
import { oQueCobra, podeMudarOQueCobra } from '../../contratos/mesCobrado'
import { acaoDaFatura } from '../../fatura/acaoDaFatura'
import { EscolhaDoQueCobra, useMesDoContrato } from '../../receber/EscolhaDoQueCobra'
import type { Contrato, Fatura } from '../../tipos'

/** Ligada ao contrato, a fatura ainda deixa corrigir o que se disse que ela cobra. */
export function MudarOQueCobra({ fatura, contrato }: { fatura: Fatura; contrato: Contrato | undefined }) {
  const { gravar, gravando } = useGravacao({ frase: mensagemDeErroDaFatura })
  const { data: encerramentos } = useCollection('contratos_encerramentos')
  // The function takes a list, so the contract goes in as a list of one or none; with none,
  // ateOFim is undefined.
  const [ateOFim] = contratosAteOEncerramento(contrato ? [contrato] : [], encerramentos)
  const mes = useMesDoContrato(ateOFim, fatura)
  const deAgora = oQueCobra(fatura)
  // deAgora is only the starting value. Once the saved invoice comes back with the new choice, the
  // two match again and the button disappears.
  const [escolhida, setEscolhida] = useState(deAgora)
  const [motivo, setMotivo] = useState('')
  // A forecast changes without a reason; any other invoice needs one that motivoBasta accepts.
  const pedeMotivo = !faturaPrevista(fatura)

  async function mudar() {
    const { texto } = await acaoDaFatura({
      acao: 'mudar-o-que-cobra',
      faturaId: fatura.id,
      cobra: escolhida,
      ...(pedeMotivo && { motivo }),
    })
    // Runs only after success, so a failed attempt keeps the reason already typed.
    setMotivo('')
    return texto
  }

  // Must stay below the hooks, which have to run in the same order on each render.
  if (!contrato || !podeMudarOQueCobra(fatura) || faturaCancelada(fatura)) return null
  return (
    <BlocoDaJanela titulo="No mês do contrato">
      <div data-sem-aviso className="flex flex-col gap-3">
        <EscolhaDoQueCobra mes={mes} valor={escolhida} aoMudar={setEscolhida} />
        {escolhida !== deAgora && (
          <>
            {pedeMotivo && (
              <CampoForm label="Por que está mudando? (fica na trilha da fatura)">
                <CampoTexto maxLength={500} value={motivo} aoMudar={setMotivo} />
              </CampoForm>
            )}
            <Botao
              variante="secundario"
              className="w-fit"
              disabled={gravando || (pedeMotivo && !motivoBasta(motivo))}
              onClick={() => gravar(mudar, 'o que a fatura cobra')}
            >
              Mudar o que ela cobra
            </Botao>
          </>
        )}
      </div>
    </BlocoDaJanela>
  )
}
