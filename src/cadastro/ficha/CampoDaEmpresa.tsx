/*
 * Lets the user pick the employee's company, but stops to ask when the pick may really be a
 * transfer. `CampoDaEmpresa` sends the chosen id through `perguntaSeMudou`; if no question is
 * needed the form changes at once, otherwise the company is parked in local state and a dialog
 * opens. The dialog either writes the company to the form as a correction or leaves the form alone
 * and goes to the eSocial page.
 */
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { hoje } from '@/data/calendario/fuso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { saoOMesmoEmpregador } from '../empresas/mesmoEmpregador'
import type { Empresa } from '../tipos'
import type { FichaAberta, PropsDaAba } from './tipos'

/** Só a transferência guarda a empresa de antes: trocada na ficha, a nova passaria a responder também pelos meses que passaram. */
function perguntaSeMudou({ guardada, form }: FichaAberta, empresaId: string): boolean {
  const daGuardada = guardada?.empresaId
  // No question without a stored company, for an empty pick, or for a return to the stored one.
  // Once the form already differs from the stored company, further picks also go straight through,
  // so a user who answered "Estava errada" is not asked again.
  if (!daGuardada || !empresaId || empresaId === daGuardada || form.empresaId !== daGuardada) return false
  // Compares year and month only. Admitted on 2024-05-20, a change on 2024-05-31 compares
  // "2024-05" with itself and asks nothing; from June on it asks. A missing admission date becomes
  // an empty string, which sorts before every month, so it asks too.
  return (guardada.admissao ?? '').slice(0, 7) < hoje().slice(0, 7)
}

interface PropsDaPergunta extends PropsDaAba {
  empresa: Empresa
  aoFechar: () => void
}

function MudouOuEstavaErrada({ ficha, empresa, aoFechar }: PropsDaPergunta) {
  const navegar = useNavigate()
  const { guardada, mudar, pode, empresas } = ficha
  const deAntes = empresas.find(({ id }) => id === guardada?.empresaId)
  // True when the stored record has an eSocial matrícula or admission and the two companies are
  // not the same employer. It adds the sentence about the admission left under the former company,
  // which needs `deAntes` to name it.
  const admitidaNaOutra =
    !!(guardada?.esocial?.matriculaNoEsocial || guardada?.esocial?.admissaoNoGoverno) &&
    !!deAntes &&
    !saoOMesmoEmpregador(deAntes, empresa)
  const estavaErrada = () => {
    mudar({ empresaId: empresa.id })
    aoFechar()
  }
  // Does not call `mudar`, so the form keeps the stored company. The `guardada!` holds because the
  // dialog opens only after `perguntaSeMudou` has found a company on the stored record.
  function transferir() {
    aoFechar()
    void navegar(`/app/esocial?aba=pessoas&pessoa=${guardada!.id}`)
  }
  return (
    <Janela
      open
      aoFechar={aoFechar}
      title={`${guardada?.nome} mudou para ${empresa.nome}, ou a empresa estava errada na ficha?`}
      footer={
        <>
          <BotaoCancelar variante="fantasma" />
          <Botao variante="secundario" onClick={estavaErrada}>
            Estava errada
          </Botao>
          {pode.esocial && <Botao onClick={transferir}>Mudou: transferir</Botao>}
        </>
      }
    >
      <div className="flex flex-col gap-3 text-sm text-slate-700">
        <p>
          Se mudou, a transferência diz ao governo e deixa com a empresa de antes os meses trabalhados lá.
          {!pode.esocial && ' Peça a transferência a quem cuida do eSocial.'}
        </p>
        <p>
          Se estava errada, todos os meses ainda abertos passam à empresa nova.
          {admitidaNaOutra &&
            ` No governo, a admissão continua em ${deAntes.nome}: exclua-a na Central do eSocial, e gere a da empresa nova.`}
        </p>
      </div>
    </Janela>
  )
}

export function CampoDaEmpresa({ ficha }: PropsDaAba) {
  const { form, mudar, empresas } = ficha
  const { empresaId = '' } = form
  // The company awaiting an answer. Meanwhile the form is untouched, so the select still shows the
  // old one, and closing the dialog drops the pick. Inactive companies are left out of the options
  // unless they are the current one; a missing `ativo` counts as active.
  const [escolhida, setEscolhida] = useState<Empresa>()
  return (
    <>
      <CampoForm label="Empresa">
        <Selecao
          value={empresaId}
          aoEscolher={id =>
            perguntaSeMudou(ficha, id)
              ? setEscolhida(empresas.find(empresa => empresa.id === id))
              : mudar({ empresaId: id })
          }
          vazio="Selecione…"
          opcoes={empresas.filter(({ ativo, id }) => ativo !== false || id === empresaId)}
        />
      </CampoForm>
      {escolhida && <MudouOuEstavaErrada ficha={ficha} empresa={escolhida} aoFechar={() => setEscolhida(undefined)} />}
    </>
  )
}
