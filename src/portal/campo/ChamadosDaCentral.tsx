import { Suspense, useEffect, useState } from 'react'
import { AtendedorDePing } from '@/comunicacao/posicao/AtendedorDePing'
import type { PessoaNaRua } from '@/comunicacao/posicao/posicaoAoVivo'
import { AlarmeDaCentral } from '@/comunicacao/telefone/AlarmeDaCentral'
import { registrarPush } from '@/comunicacao/telefone/registrarPush'
import { canalDoAparelho } from '@/data/aparelho/canalDoAparelho'
import { escutar } from '@/data/leituras/escutar'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import type { Aparelho } from '@/shell/aparelho/aparelho'
import { idDoAparelhoLocal } from '@/shell/aparelho/vinculo'
import { ErrorBoundary } from '@/shell/erros/ErrorBoundary'
import { tela } from '@/shell/inicio/salas'

/** Pesa a escala da pessoa: o alarme não espera por ela. */
const PosicaoEmServico = tela(() => import('./posicao/PosicaoEmServico'), 'PosicaoEmServico')

/** Posta na tela inicial do celular, a página abre no aplicativo de campo, e não no relógio de ponto. */
function instalarComoCampo(): (() => void) | undefined {
  const manifesto = document.querySelector<HTMLLinkElement>('link[rel=manifest]')
  if (!manifesto) return
  const deAntes = manifesto.href
  manifesto.href = '/campo.webmanifest'
  return () => {
    manifesto.href = deAntes
  }
}

function NaRua({ uid, nome, role }: PessoaNaRua) {
  useEffect(instalarComoCampo, [])
  return (
    <>
      <AtendedorDePing uid={uid} nome={nome} role={role} />
      {canalDoAparelho() !== 'web-computador' && (
        <ErrorBoundary discreta>
          <Suspense>
            <PosicaoEmServico />
          </Suspense>
        </ErrorBoundary>
      )}
    </>
  )
}

/** Se o servidor já sabe que este aparelho está com a pessoa: no primeiro acesso, o registro dele ainda vai a caminho. */
function useAparelhoRegistrado(uid: string): boolean {
  const [registradoCom, setRegistradoCom] = useState('')
  useEffect(
    () =>
      escutar(docDoAmbiente('aparelhos', idDoAparelhoLocal()), { incluirEstado: true }, lido => {
        if (!lido.daCopia && !lido.temPendencias && lido.data<Aparelho>()?.usuarioUid === uid) setRegistradoCom(uid)
      }),
    [uid],
  )
  return registradoCom === uid
}

function Chamados({ noCampo, ...pessoa }: PessoaNaRua & { noCampo: boolean }) {
  const { uid, nome, role } = pessoa
  const registrado = useAparelhoRegistrado(uid)
  useEffect(() => {
    if (registrado) void registrarPush(uid, nome, role)
  }, [registrado, uid, nome, role])
  return (
    <>
      <AlarmeDaCentral uid={uid} />
      {noCampo && <NaRua {...pessoa} />}
    </>
  )
}

/** Por onde a central alcança, em qualquer tela, quem usa o aplicativo de campo e quem recebe os alarmes dos eventos. */
export function ChamadosDaCentral() {
  const { profile, role, permissoes, isSuperAdmin } = useAuth()
  const noCampo = podeAbrir(role, 'campo', permissoes, isSuperAdmin)
  if (!profile || !role || !(noCampo || permissoes?.recebeAlertasEventos)) return null
  return <Chamados uid={profile.uid} nome={profile.nome || 'Colaborador'} role={role} noCampo={noCampo} />
}
