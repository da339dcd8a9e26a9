/*
 * Holds the form state for money coming in and draws its fields, so that a single invoice and a
 * grouped charge share them. The chosen or default account feeds `contaDaBaixa`, from which the
 * cross-company verdict is worked out on each render. The caller draws `campos` with its own
 * validation errors and takes `entrada` as the data to record.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useState } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import { agoraEmISO } from '@/data/calendario/fuso'
import { useDiaVerdadeiro } from '@/data/calendario/useHoje'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { SEM_CADASTRO } from '@/data/ui/formulario/semCadastro'
import { AvisoBaixaEntreEmpresas } from '@/financeiro/entreEmpresas/AvisoBaixaEntreEmpresas'
import { type ContaDaBaixa, veredictoDaBaixa } from '@/financeiro/entreEmpresas/veredictoDaBaixa'
import { useAuth } from '@/sessao/contexto'
import { useCadastrosDaCobranca } from '../cobrar/useCadastrosDaCobranca'
import { FORMAS_DE_RECEBIMENTO } from './receberFatura'

/** Quando, como e em que conta o dinheiro entrou: igual para uma fatura e para uma cobrança agrupada. */
export function useEntradaDoDinheiro(titulo: { empresaId?: string }) {
  const { contas, nomeDaEmpresa } = useCadastrosDaCobranca()
  const hoje = useDiaVerdadeiro()
  // `novoId` is passed, not called, so React runs it for the initial state only: repeated
  // submissions from the same mounted form carry the same `chave`.
  const [chave] = useState(novoId)
  const [em, setEm] = useState(hoje)
  const [forma, setForma] = useState<string>(FORMAS_DE_RECEBIMENTO[0])
  // Undefined means nobody has touched the field, and only then does the company's default account
  // apply. After a choice the match is by id alone, so leaving the account out does not bring the
  // default back.
  const [escolhida, setEscolhida] = useState<string>()
  const [confirmou, setConfirmou] = useState(false)
  // A missing `ativo` counts as active; only an explicit false removes the account.
  const ativas = contas.filter(({ ativo }) => ativo !== false)
  const conta = ativas.find(uma =>
    escolhida === undefined ? uma.recebimentoPadrao && uma.empresaId === titulo.empresaId : uma.id === escolhida,
  )
  const contaDaBaixa: ContaDaBaixa = {
    conta,
    confirmou,
    nomeDaEmpresa,
    agoraIso: agoraEmISO(),
    politica: useParametrosDP().config.transferenciaEntreEmpresas,
    por: useAuth().ator?.nome ?? '',
  }
  // Call it as a function, not as a component: it is new on each render, and React would remount
  // the inputs while someone types.
  const campos = (erros: ErrosPorCampo<'em' | 'conta'>) => (
    <>
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <CampoForm label="Data do recebimento" required error={erros.em}>
          <CampoData value={em} max={hoje} aoMudar={setEm} />
        </CampoForm>
        <CampoForm label="Forma">
          <Selecao value={forma} aoEscolher={setForma} opcoes={FORMAS_DE_RECEBIMENTO} />
        </CampoForm>
        <CampoForm label="Conta" error={erros.conta} className="sm:col-span-2">
          <Selecao
            value={conta?.id ?? ''}
            semOpcoes={SEM_CADASTRO.conta}
            aoEscolher={valor => {
              setEscolhida(valor)
              // The confirmation was given for the previous account, so it must not carry over to
              // the new one.
              setConfirmou(false)
            }}
            vazio="Não informar"
            opcoes={ativas.map(({ id, apelido }) => ({ id, nome: apelido }))}
          />
        </CampoForm>
      </GradeDoFormulario>
      <AvisoBaixaEntreEmpresas
        tipo="receber"
        veredicto={veredictoDaBaixa({ ...contaDaBaixa, titulo, tipo: 'receber' })}
        nomeDaEmpresa={nomeDaEmpresa}
        confirmado={confirmou}
        aoConfirmar={setConfirmou}
      />
    </>
  )
  return {
    campos,
    contaDaBaixa,
    hoje,
    entrada: { chave, em, forma, contaBancariaId: conta?.id, entreEmpresas: confirmou },
  }
}
