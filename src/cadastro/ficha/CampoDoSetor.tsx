/*
 * Edits the employee's sector, a plain name that may come from the sector list or from the service
 * posts. With no names to offer it falls back to free text; otherwise a searchable list passes
 * each pick to `trocarSetor`, which may also move the post in the lotação. A hint under the field
 * helps when sector and scheduled post disagree.
 */
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { opcoesDeSetor } from '../organizacao/opcoesDeSetor'
import { postosAtivos } from '../organizacao/situacaoDoPosto'
import { BotaoDaDica } from './BotaoDaDica'
import type { FichaAberta, PropsDaAba } from './tipos'

const ROTULO = 'Departamento / setor / posto'

/** Para quem se cadastra, o posto da escala acompanha o do setor enquanto ninguém escolhe outro. */
function trocarSetor({ id, form, mudar, lotacao, mudarLotacao, postos, pode }: FichaAberta, setor: string): void {
  const postoDe = (nome = '') => {
    // Only a single match counts. Two active posts with the same trimmed name give an empty id,
    // since the name alone cannot tell which one is meant.
    const comONome = postosAtivos(postos).filter(posto => posto.nome.trim() === nome.trim())
    return comONome.length === 1 ? comONome[0]!.id : ''
  }
  const postoId = postoDe(setor)
  // The scheduled post follows only if it still equals the one derived from the previous sector.
  // With sector A matching p1 and p1 scheduled, picking B (p2) moves it to p2, and picking a
  // sector that matches no post clears it. If p3 had been chosen by hand, it stays.
  if (!id && pode.lotacao && lotacao.postoId === postoDe(form.setor) && postoId !== lotacao.postoId)
    mudarLotacao({ postoId })
  mudar({ setor })
}

export function CampoDoSetor({ ficha }: PropsDaAba) {
  const { form, mudar, postos, parametros, lotacao } = ficha
  const setor = form.setor ?? ''
  const { setores, postos: nomes, atualFora } = opcoesDeSetor(parametros.departamentos ?? [], postos, setor)
  // Typing here changes only the sector: `trocarSetor` is skipped, so the scheduled post does not
  // move with each keystroke.
  if (!setores.length && !nomes.length)
    return (
      <CampoForm
        label={ROTULO}
        hint="Cadastre os setores em Parâmetros DP (ou os postos em Postos de Serviço) e este campo vira lista."
      >
        <CampoTexto value={setor} autoComplete="off" aoMudar={setor => mudar({ setor })} />
      </CampoForm>
    )
  // Undefined when the lotação has no post, in which case a sector named after a post still brings
  // up the hint about choosing the post below.
  const daEscala = postos.find(({ id }) => id === lotacao.postoId)?.nome.trim()
  // O setor não escala ninguém, mas os nomes são os mesmos: quem escolhe um posto aqui acha que escalou a pessoa nele.
  const noutroPosto = nomes.includes(setor) && setor !== daEscala
  // The button appears only while the sector is empty and the scheduled post's name is on offer.
  // It copies that name with `mudar` alone, because the lotação already holds the post.
  const dica =
    !setor && daEscala && nomes.includes(daEscala) ? (
      <BotaoDaDica onClick={() => mudar({ setor: daEscala })}>Usar o posto da escala: {daEscala}</BotaoDaDica>
    ) : (
      noutroPosto && 'O posto da escala se escolhe abaixo, em “Posto e escala”.'
    )
  return (
    <CampoForm label={ROTULO} hint={dica}>
      <SelecaoComBusca id="ficha-setor" buscar value={setor.trim()} aoEscolher={setor => trocarSetor(ficha, setor)}>
        <option value="">-- Selecione --</option>
        {atualFora && <option>{atualFora}</option>}
        <optgroup label="Setores">
          {setores.map(nome => (
            <option key={nome}>{nome}</option>
          ))}
        </optgroup>
        <optgroup label="Postos de serviço">
          {nomes.map(nome => (
            <option key={nome}>{nome}</option>
          ))}
        </optgroup>
      </SelecaoComBusca>
    </CampoForm>
  )
}
