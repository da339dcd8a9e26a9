/*
 * Lets the user choose which parts of many people's schedules to change at once, each part with
 * its own switch. A member of mudanca left undefined is not part of the change, so the switches
 * need no state of their own. Edits go up through mudar with just the member touched, and the
 * caller has to merge it: replacing the whole object would turn the other parts off.
 */
import type { Dia } from '@/data/calendario/dias'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { CampoDoIntervalo } from '../jornada/CampoDoIntervalo'
import type { Cadastros } from './cadastros'
import { CampoDasFolgas, CampoDeHora, CampoDoPosto, CampoDoTipo, ParteOpcional } from './campos'
import type { MudancaEmLote } from './mudancaEmLote'

interface Props {
  mudanca: MudancaEmLote
  mudar: (mudanca: MudancaEmLote) => void
  cadastros: Cadastros
  hoje: Dia
}

export function CamposDaMudanca({ mudanca, mudar, cadastros, hoje }: Props) {
  // These defaults only fill the fields and serve as the first value when a part is switched on;
  // until then they are not in mudanca. They replace undefined alone, so a base date cleared to an
  // empty text stays empty instead of going back to hoje.
  const {
    horario = { entrada: '', saida: '' },
    tipoJornada = '5x2',
    diasFolga = [],
    diaBase = hoje,
    postoId = '',
  } = mudanca
  // Ties a switch to one member, with the type of its first value checked against that member. The
  // test is for undefined and not for falsy, because null in intervaloMin, an empty diasFolga and
  // an empty postoId all count as switched on.
  const parte = <M extends keyof MudancaEmLote>(membro: M, aoLigar: MudancaEmLote[M]) => ({
    ligada: mudanca[membro] !== undefined,
    // Switching off writes undefined and drops what was typed, so switching on again starts from
    // the default.
    aoLigar: (ligada: boolean) => mudar({ [membro]: ligada ? aoLigar : undefined }),
  })
  return (
    <div>
      <ParteOpcional titulo="Mudar a jornada" {...parte('tipoJornada', tipoJornada)}>
        <CampoDoTipo valor={tipoJornada} aoMudar={tipo => mudar({ tipoJornada: tipo })} />
      </ParteOpcional>
      <ParteOpcional titulo="Mudar o horário" {...parte('horario', horario)}>
        <GradeDoFormulario minimo="7rem">
          <CampoDeHora
            rotulo="Entrada"
            valor={horario.entrada}
            aoMudar={entrada => mudar({ horario: { ...horario, entrada } })}
          />
          <CampoDeHora
            rotulo="Saída"
            valor={horario.saida}
            aoMudar={saida => mudar({ horario: { ...horario, saida } })}
          />
        </GradeDoFormulario>
      </ParteOpcional>
      <ParteOpcional titulo="Mudar o intervalo" {...parte('intervaloMin', null)}>
        <CampoDoIntervalo
          valor={mudanca.intervaloMin}
          aoMudar={intervaloMin => mudar({ intervaloMin })}
          semPrevia="A carga do dia depende do horário de cada pessoa."
        />
      </ParteOpcional>
      <ParteOpcional
        titulo="Mudar as folgas"
        detalhe="Sem nenhum dia marcado, valem as do tipo de jornada."
        {...parte('diasFolga', diasFolga)}
      >
        <CampoDasFolgas valor={diasFolga} aoMudar={folgas => mudar({ diasFolga: folgas })} />
      </ParteOpcional>
      <ParteOpcional
        titulo="Mudar o dia-base"
        detalhe="Nos plantões e ciclos: todos passam a trabalhar nos mesmos dias."
        {...parte('diaBase', diaBase)}
      >
        <CampoForm label="Dia-base" hint="Em branco, vale o dia da admissão de cada pessoa.">
          <CampoData value={diaBase} aoMudar={dia => mudar({ diaBase: dia })} />
        </CampoForm>
      </ParteOpcional>
      <ParteOpcional
        titulo="Trocar a turma do 12x36"
        detalhe="Os dias de plantão viram folga, e os de folga, plantão."
        {...parte('trocarTurma', true)}
      />
      <ParteOpcional titulo="Transferir de posto" {...parte('postoId', postoId)}>
        <CampoDoPosto
          rotulo="Posto novo"
          cadastros={cadastros}
          valor={postoId}
          aoMudar={id => mudar({ postoId: id })}
        />
      </ParteOpcional>
    </div>
  )
}
