/*
 * Answers who could approve an invented account under the limits on screen, saved or not. Users
 * and groups become people, `quemVeAConta` keeps those who can see the account, and `simular` puts
 * each of them through the same decision functions the approval code exports. The answer is worked
 * out again on each render, so it follows both the account fields and the page's draft.
 */
import { useMemo, useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useAmbiente, useColecaoConferida } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { CabecalhoDoCartao, Cartao } from '@/data/ui/pagina/Cartao'
import type { PoliticaDeAprovacao } from '../alcadas'
import { nomeDeQuemDecide } from '../decidirAprovacao'
import { pessoaDoAmbiente, type Usuario } from '../pessoaDoAmbiente'
import { Criterios } from './campos'
import { type ContaSimulada, quemVeAConta, simular } from './rascunhoDasAlcadas'

/**
 * Amounts are in cents: 5000_00 is R$ 5.000,00. Null company and cost centre mean none was chosen.
 */
const INICIAL: ContaSimulada = { valorCentavos: 5000_00, tipo: 'pagamento', empresaId: null, centroCustoId: null }

export function Simulador({ politica }: { politica: PoliticaDeAprovacao }) {
  const [conta, setConta] = useState(INICIAL)
  const ambiente = useAmbiente()
  const usuarios = useColecaoConferida<Usuario>('usuarios')
  const grupos = useColecaoConferida('grupos')
  const { carregando, erro } = estadoDasLeituras(usuarios, grupos)
  // Typing an amount renders again on each change; the memo keeps the team from being rebuilt
  // unless users, groups or environment change.
  const equipe = useMemo(
    () => usuarios.data.map(usuario => pessoaDoAmbiente(usuario, grupos.data, ambiente)),
    [usuarios.data, grupos.data, ambiente],
  )
  const { regra, precisaAprovar, explicacao, pessoas } = simular(conta, politica, quemVeAConta(conta, equipe), hoje())
  // While users or groups are still loading the list is partial, and an empty one would wrongly
  // read as nobody being able to approve. After loading, a read error takes the place of the names
  // for the same reason.
  const listar = precisaAprovar && !carregando
  return (
    <Cartao>
      <CabecalhoDoCartao apoio="Usa o que está na tela agora — teste a mudança antes de gravar.">
        Simulador: quem aprova uma conta assim?
      </CabecalhoDoCartao>
      <div data-sem-aviso>
        <GradeDoFormulario minimo="11rem">
          <CampoForm label="Valor">
            <CampoDinheiro
              valueCents={conta.valorCentavos}
              aoMudar={valorCentavos => setConta({ ...conta, valorCentavos })}
            />
          </CampoForm>
          <Criterios
            valor={conta}
            mudar={mudanca => setConta({ ...conta, ...mudanca })}
            vazios={{ empresaId: 'Qualquer / nenhuma', centroCustoId: 'Qualquer / nenhum' }}
          />
        </GradeDoFormulario>
      </div>
      <Aviso papel="status" gravidade={listar && (erro || !pessoas.length) ? 'impede' : 'info'} className="mt-4">
        {regra ? `Vale a regra "${regra}".` : 'Vale a faixa geral.'}{' '}
        {precisaAprovar ? explicacao : 'Não precisa de aprovação — segue direto.'}
        {listar && (
          <span className="block font-medium">
            Quem consegue aprovar:{' '}
            {erro || pessoas.map(nomeDeQuemDecide).join(', ') || 'ninguém — a conta ficaria parada na fila.'}
          </span>
        )}
      </Aviso>
    </Cartao>
  )
}
