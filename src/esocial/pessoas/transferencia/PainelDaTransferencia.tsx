/*
 * Form that moves a person to another company of the group. The two inputs, together with
 * vacations, absence events and closed payrolls, go through `examinarTransferencia` on each
 * render, so a refusal or the payroll effect follows what is typed without any submit step. With
 * no refusal the panel lists what will happen. The button then sends just the ids and the date,
 * and the parent hears through `aoFeito` once the request has succeeded.
 */
import { onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { saoOMesmoEmpregador } from '@/cadastro/empresas/mesmoEmpregador'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { comAsLinhasLidas, type RegistroDe } from '@/folha/calculo/registrosDaFolha'
import type { PropsDaAba } from '../../central/useCentral'
import { Coluna, Notas } from '../pecas'
import { usePedido } from '../usePedido'
import type { PropsDaPessoa } from '../usePessoaNoEsocial'
import { examinarTransferencia, resumoDaTransferencia } from './conferirTransferencia'

export function PainelDaTransferencia({ pessoa, central, aoFeito }: PropsDaPessoa & PropsDaAba & { aoFeito(): void }) {
  const { ficha, empresa: empresaOrigem, ambiente, eventos } = pessoa
  // An undefined `ativo` counts as active, the same reading `recusaDasEmpresas` uses; only an
  // explicit false removes a company from the choices.
  const outras = central.empresas.filter(({ id, ativo }) => id !== ficha.empresaId && ativo !== false)
  // With exactly one candidate it comes preselected. The initial value is read on the first render
  // only, so a list that changes later does not alter the choice.
  const [empresaDestinoId, setDestino] = useState(outras.length === 1 ? outras[0]!.id : '')
  const [ultimoDiaNaOrigem, setDia] = useState('')
  const { ocupado, pedir } = usePedido()
  const dela = onde('funcionarioId', '==', ficha.id)
  // The three readings feed the checks below, and the button stays disabled while one of them is
  // loading: with a partial list, a vacation or a closed payroll could go unnoticed.
  const ferias = useCollection('ferias', dela)
  const folhas = useCollection<RegistroDe['fechadas']>(
    'folhas_fechadas',
    onde('empresaId', '==', ficha.empresaId ?? ''),
  )
  // Read by person, while the closings above are read by company. `comAsLinhasLidas` joins the
  // two, giving `mesFechadoCom` the lines it searches for this person.
  const linhas = useCollection<RegistroDe['linhasDoMes']>('folhas_fechadas_linhas', dela)
  const empresaDestino = outras.find(({ id }) => id === empresaDestinoId)
  // A null `recusa` implies a valid date, because `recusaDoDia` rejects the others, and a valid
  // date always yields an `efeito` text. The non-null assertion in the notes relies on that.
  const { recusa, efeito } = examinarTransferencia({
    ficha,
    empresaOrigem,
    empresaDestino,
    ultimoDiaNaOrigem,
    hoje: hoje(),
    ferias: ferias.data,
    afastamentos: eventos,
    fechadas: comAsLinhasLidas(folhas.data, linhas.data),
  })
  // Built even while there is a refusal, hence today's date as filler for the date arithmetic. It
  // is displayed only without a refusal, when the typed date is the one in use.
  const resumo = resumoDaTransferencia({
    nome: ficha.nome,
    ultimoDiaNaOrigem: ultimoDiaNaOrigem || hoje(),
    nomeOrigem: empresaOrigem?.nome ?? '',
    nomeDestino: empresaDestino?.nome ?? '',
    cnpjDoSindicato: ficha.esocial?.cnpjSindCategProf,
    ambienteOrigem: ambiente,
    ambienteDestino: central.ambienteDe(empresaDestinoId),
    mesmoEmpregador: !!empresaOrigem && !!empresaDestino && saoOMesmoEmpregador(empresaOrigem, empresaDestino),
  })
  const transferir = () =>
    pedir(async () => {
      const quem = { funcionarioId: ficha.id, empresaId: ficha.empresaId ?? '' }
      // The `typeof import` gives the call its types and is erased on compilation, so the server
      // module is not pulled into the browser bundle by it.
      await pedirAoEsocial<typeof import('./servidor/transferir.acao')>({
        acao: 'transferir',
        ...quem,
        empresaDestinoId,
        ultimoDiaNaOrigem,
      })
      // Reached only if the awaited request did not throw; a failure skips both this notification
      // and the success text.
      aoFeito()
      return 'Transferência feita: a ficha já está na outra empresa.'
    })
  return (
    <Coluna>
      <GradeDoFormulario>
        <CampoForm label="Empresa que recebe a pessoa">
          <Selecao value={empresaDestinoId} aoEscolher={setDestino} vazio="Selecione…" opcoes={outras} />
        </CampoForm>
        <CampoForm label="Último dia na empresa de origem">
          <CampoData value={ultimoDiaNaOrigem} aoMudar={setDia} />
        </CampoForm>
      </GradeDoFormulario>
      {recusa ? (
        <Aviso gravidade={empresaDestino && ultimoDiaNaOrigem ? 'atencao' : 'info'}>{recusa}</Aviso>
      ) : (
        <Notas
          notas={[...resumo, efeito!, `O crachá é o da empresa: imprima o novo até ${diaBr(ultimoDiaNaOrigem)}.`]}
        />
      )}
      <Botao
        className="self-start"
        disabled={ocupado || !!recusa || [ferias, folhas, linhas].some(({ carregando }) => carregando)}
        onClick={transferir}
      >
        {ocupado ? 'Transferindo…' : 'Confirmar a transferência'}
      </Botao>
    </Coluna>
  )
}
