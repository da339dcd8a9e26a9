import { useState } from 'react'
import { faturaCancelada, faturaPrevista } from '@/data/empresa/faturas'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErroDaFatura } from '@/sessao/erros/frases'
import { motivoBasta } from '../../aprovar/alcadaDoFaturamento'
import { contratosAteOEncerramento } from '../../contratos/contratoSituacao'
import { duvidaDoQueCobra, type OQueCobra } from '../../contratos/mesCobrado'
import { acaoDaFatura } from '../../fatura/acaoDaFatura'
import { EscolhaDoQueCobra, useMesDoContrato } from '../../receber/EscolhaDoQueCobra'
import { contratosParaLigar } from '../../receber/ligarAoContrato'
import type { Contrato, Fatura } from '../../tipos'

export function LigarAoContrato({ fatura, contratos: todos }: { fatura: Fatura; contratos: readonly Contrato[] }) {
  const contratos = contratosAteOEncerramento(todos, useCollection('contratos_encerramentos').data)
  const { gravar, gravando } = useGravacao({ frase: mensagemDeErroDaFatura })
  const [escolhido, setEscolhido] = useState('')
  const [motivo, setMotivo] = useState('')
  const [aviso, setAviso] = useState('')
  const { sugerido, opcoes } = contratosParaLigar(fatura, contratos)
  const contratoId = escolhido || sugerido || ''
  const prevista = faturaPrevista(fatura)
  const mes = useMesDoContrato(
    contratos.find(({ id }) => id === contratoId),
    fatura,
  )
  const perguntar = mes.vivas.length > 0 || !!duvidaDoQueCobra(fatura, mes.valorCentavos)
  const [cobra, setCobra] = useState<OQueCobra | ''>('')

  async function ligar() {
    const pedido = {
      faturaId: fatura.id,
      contratoId,
      ...(!prevista && { motivo }),
      ...(perguntar && cobra && { cobra }),
    }
    setAviso((await acaoDaFatura({ acao: 'ligar-ao-contrato', ...pedido })).texto)
    return prevista
      ? 'Fatura ligada ao contrato — retenções e dados fiscais vieram dele.'
      : 'Fatura ligada ao contrato.'
  }

  // Ligada, o bloco some; o que o servidor avisou continua à vista.
  if (!opcoes.length || faturaCancelada(fatura)) return aviso && <Aviso className="mt-3">{aviso}</Aviso>
  return (
    <BlocoDaJanela
      titulo="Esta fatura não está ligada ao contrato"
      apoio={
        opcoes.length === 1
          ? `O cliente tem o contrato ${opcoes[0]!.rotulo}.`
          : `O cliente tem ${opcoes.length} contratos neste mês — escolha o desta fatura.`
      }
    >
      <div data-sem-aviso className="flex flex-col gap-3">
        {opcoes.length > 1 && (
          <CampoForm label="Contrato desta fatura">
            <Selecao value={contratoId} aoEscolher={setEscolhido} vazio="Escolha o contrato" opcoes={opcoes} />
          </CampoForm>
        )}
        <p className="text-sm text-slate-600">
          {prevista
            ? 'Ligada, ela passa a reter pelo contrato e a nota usa o serviço fiscal dele.'
            : 'Ligada, a nota usa o serviço fiscal do contrato. O valor e as retenções gravados não mudam.'}
        </p>
        {perguntar && <EscolhaDoQueCobra mes={mes} valor={cobra} aoMudar={setCobra} />}
        {!prevista && (
          <CampoForm label="Por que está ligando? (fica na trilha da fatura)">
            <CampoTexto
              placeholder="Ex.: lançada como avulsa antes do contrato estar no sistema."
              value={motivo}
              aoMudar={setMotivo}
            />
          </CampoForm>
        )}
        <Botao
          variante="secundario"
          className="w-fit"
          disabled={gravando || !contratoId || (perguntar && !cobra) || (!prevista && !motivoBasta(motivo))}
          onClick={() => gravar(ligar, 'a ligação ao contrato')}
        >
          Ligar ao contrato
        </Botao>
      </div>
    </BlocoDaJanela>
  )
}
