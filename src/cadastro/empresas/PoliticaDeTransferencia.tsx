/*
 * Shows and changes what happens when money moves between accounts of two companies of the group:
 * confirm and mark as a loan, or refuse. The stored policy comes from the parameters, while an
 * unsaved choice sits in local state and covers it until a save succeeds. The actor's rights
 * decide whether the list can be used and the button appears. If the parameters fail to load, a
 * note takes the place of both.
 */
import { useState } from 'react'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { motivoDoErro } from '@/sessao/erros/frases'
import { temPapel } from '@/sessao/permissoes/ator'
import { limitesDe } from '@/sessao/permissoes/limites'
import { type ParametrosDoDp, useParametrosDP } from '../parametros'
import type { Empresa } from '../tipos'
import { podeMexerNasEmpresas } from './direitos'
import { empresasAtivas } from './empresasAtivas'

type Politica = NonNullable<ParametrosDoDp['transferenciaEntreEmpresas']>

/**
 * Record demands an entry for each policy, so a new one does not compile until its texts exist.
 * The same object gives the list its options, the explanation under it and the phrase returned
 * after saving.
 */
const POLITICAS: Record<Politica, { rotulo: string; explicacao: string; gravou: string }> = {
  confirmar: {
    rotulo: 'Perguntar e marcar como empréstimo — padrão',
    explicacao: 'Quem lança confirma que sabe; o movimento sai marcado como empréstimo entre as duas empresas.',
    gravou:
      'Pronto: transferência entre empresas diferentes é permitida com confirmação e sai marcada como empréstimo.',
  },
  bloquear: {
    rotulo: 'Recusar',
    explicacao: 'Ninguém paga, recebe nem transfere por uma conta de outra empresa do grupo.',
    gravou: 'Pronto: transferência entre empresas diferentes do grupo passa a ser recusada em todas as telas.',
  },
}

/**
 * Whatever is not exactly 'bloquear', a missing parameter included, reads as 'confirmar'. It also
 * turns the list's plain value back into a Politica.
 */
const lerPolitica = (valor: unknown): Politica => (valor === 'bloquear' ? 'bloquear' : 'confirmar')

export function PoliticaDeTransferencia({ empresas }: { empresas: readonly Empresa[] }) {
  const { ator } = useAuth()
  const { config, carregadoDoBanco, erro, salvar } = useParametrosDP()
  const { gravar, gravando } = useGravacao({ frase: falha => `Não consegui salvar: ${motivoDoErro(falha)}.` })
  // Null means nothing is pending, so the screen follows the stored policy.
  const [escolhida, setEscolhida] = useState<Politica | null>(null)
  const guardada = lerPolitica(config.transferenciaEntreEmpresas)
  const politica = escolhida ?? guardada
  // Needs both the Admin role and the right to edit companies; without an actor it is false and
  // the field is read-only.
  const pode = !!ator && temPapel(ator, 'Admin') && podeMexerNasEmpresas(ator, 'editar')
  // An actor limited to some companies is left out, since one company in view would not prove that
  // the group has only one.
  const soUma = !!ator && !limitesDe(ator).empresas.length && empresasAtivas(empresas).length === 1

  const gravarPolitica = () =>
    gravar(async () => {
      await salvar({ transferenciaEntreEmpresas: politica })
      // Reached only when salvar did not throw: after a failure the choice stays on screen and can
      // be tried again. Once cleared, the value shown is the stored one.
      setEscolhida(null)
      return POLITICAS[politica].gravou
    })

  // The explanation below the field follows the pending choice, so it can be read before saving.
  // The button stays disabled while choice and stored policy are equal.
  return (
    <section id="transferencia-entre-empresas" aria-labelledby="titulo-da-transferencia" className="cartao sm:p-5">
      <h3 id="titulo-da-transferencia" className="text-sm font-semibold text-slate-900">
        Transferência entre empresas
      </h3>
      <p className="mt-1 max-w-3xl text-sm text-slate-600">
        Dinheiro que sai da conta de uma empresa do grupo e entra na de outra é um empréstimo entre elas, e não uma
        transferência interna. Ele fica marcado para o contador classificar e aparece em linha própria no fluxo de
        caixa.
      </p>
      {erro ? (
        <NotaDoFormulario tom="erro" className="mt-4">
          Os parâmetros não carregaram ({erro}) — nada pode ser gravado agora.
        </NotaDoFormulario>
      ) : (
        <div className="mt-4 flex flex-wrap items-end gap-3">
          <CampoForm label="O que fazer quando as duas contas são de empresas diferentes" className="w-full max-w-md">
            <Selecao
              value={politica}
              disabled={!pode || !carregadoDoBanco}
              aoEscolher={valor => setEscolhida(lerPolitica(valor))}
              opcoes={POLITICAS}
            />
          </CampoForm>
          {pode && (
            <Botao
              variante="secundario"
              disabled={!carregadoDoBanco || gravando || politica === guardada}
              onClick={() => void gravarPolitica()}
            >
              Salvar
            </Botao>
          )}
        </div>
      )}
      <p className="mt-2 text-sm text-slate-800">{POLITICAS[politica].explicacao}</p>
      {!pode && <p className="mt-1 text-sm text-slate-600">Só um administrador muda esta escolha.</p>}
      <p className="mt-2 max-w-3xl text-xs leading-5 text-slate-600">
        Vale para a conciliação bancária, para o "Transferir" de Contas & Saldos e para sangria e suprimento do caixa em
        dinheiro. Conta sem empresa preenchida é tratada como da mesma empresa — preencha a empresa de cada conta em
        Contas & Saldos.
        {soUma && ' Hoje há só uma empresa ativa cadastrada, então nada muda até existir a segunda.'}
      </p>
    </section>
  )
}
